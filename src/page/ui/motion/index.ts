export { CrossFade } from './CrossFade'
export { type Curve, curves, isMotionReduced, progressOn } from './curves'
export { animateScrollTo, keepVisible, type ScrollMotion, scrollIntoPlace } from './scrolling'
export { TileEntrance } from './TileEntrance'
