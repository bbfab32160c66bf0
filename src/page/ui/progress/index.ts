export { CountUpLabel } from './CountUpLabel'
export { ImportProgressBar } from './ImportProgressBar'
export { SeekBarPainter } from './SeekBarPainter'
