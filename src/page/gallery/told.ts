import { replaceSnackBar } from '../ui/routes'

/** Actions that do nothing but say that they were asked for. */
export const told = <Name extends string>(...names: Name[]) =>
  Object.fromEntries(names.map(name => [name, () => replaceSnackBar(name)])) as Record<Name, () => void>
