export { CrossFade } from './CrossFade'
export { type Curve, curves, isMotionReduced, progressOn } from './curves'
export {
  animateScrollTo,
  glideTo,
  keepVisible,
  pauseSnapping,
  type ScrollMotion,
  scrollGoalOf,
  scrollIntoPlace,
} from './scrolling'
export { TileEntrance } from './TileEntrance'
export { useLingering } from './useLingering'
