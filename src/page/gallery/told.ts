import { replaceSnackBar } from '../ui/routes'

/** Actions that only show their own name. */
export const told = <Name extends string>(...names: Name[]) =>
  Object.fromEntries(names.map(name => [name, () => replaceSnackBar(name)])) as Record<Name, () => void>
