export function openGallery(): Promise<{ address: string; close(): Promise<void> }>
