export { loadPage } from './loadPage'
export { RouteHost } from './RouteHost'
export {
  type Close,
  closeToFirstPage,
  isFirstPageCovered,
  isFirstPageHidden,
  onClosedByBack,
  openDialog,
  openPage,
  openSheet,
  pageFade,
  quickFade,
  replacePage,
  reversibleFade,
} from './routes'
export {
  hideErrorSnackBar,
  hideSnackBar,
  replaceSnackBar,
  type SnackBarOptions,
  showSnackBar,
} from './snackBar'
export { useLeaving } from './useLeaving'
