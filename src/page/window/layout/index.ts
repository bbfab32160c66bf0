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
export { followWindowLayout, useDeviceLayout, useFormLeft, windowLayout } from './windowLayout'
