export { RouteHost } from './RouteHost'
export {
  type Close,
  closeToFirstPage,
  onClosedByBack,
  openDialog,
  openPage,
  openSheet,
  openSidePanel,
  pageFade,
  quickFade,
  replacePage,
  reversibleFade,
} from './routes'
export { hideSnackBar, replaceSnackBar, type SnackBarOptions, showSnackBar } from './snackBar'
