/** Space around the cells of a grid. */
export interface GridInsets {
  left: number
  top: number
  right: number
  bottom: number
}

export const insetsOf = (padding: number | GridInsets): GridInsets =>
  typeof padding === 'number' ? { left: padding, top: padding, right: padding, bottom: padding } : padding
