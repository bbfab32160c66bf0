export const root: string
export function installOptionalPackages(folder: string, names: string[]): string
