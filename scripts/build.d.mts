export function buildIfNeeded(only?: string[]): Promise<void>
