export {
  type AdaptiveDeviceClass,
  type DeviceLayout,
  dialogTitleSize,
  formBaseTextSize,
  formTextSizeFor,
  isLargeTvScreen,
  resolveDeviceLayout,
  usesLandscapeLayout,
} from './DeviceLayout'
export { followWindowLayout, useDeviceLayout, windowLayout } from './windowLayout'
