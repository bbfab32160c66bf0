export { type Curve, curves, isMotionReduced } from './curves'
export { animateScrollTo, keepVisible, type ScrollMotion, scrollIntoPlace } from './scrolling'
