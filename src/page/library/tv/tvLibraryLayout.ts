const clamp = (value: number, least: number, most: number) => Math.max(least, Math.min(value, most))

/** Width of the left column, which has the groups or a description of the mode. */
export const tvCatalogGroupSidebarWidth = (width: number) => clamp(width * 0.14, 200, 240)

/** Width of the panel about the focused item. */
export const tvCatalogSidePanelWidth = (width: number, fraction = 0.25) =>
  width < 1000 ? clamp(width * fraction, 240, 300) : clamp(width * fraction, 300, 460)

export const tvCatalogGridWidth = (width: number, sidebar: number, panel: number) =>
  clamp(width - sidebar - panel - 2, 280, width)

export const tvLiveGridColumns = (gridWidth: number) => clamp(Math.floor(gridWidth / 92), 4, 10)

/** Number of poster columns. */
export const gridColumnCount = (showsGroups: boolean, gridWidth: number) =>
  showsGroups ? 4 : clamp(Math.floor(gridWidth / 185), 4, 6)
