/** Playback speeds offered for films and episodes. */
export const rates = [0.75, 1, 1.25, 1.5, 1.75, 2]

/** "1.50x", "2x". */
export const rateText = (rate: number): string => `${Number.isInteger(rate) ? rate : rate.toFixed(2)}x`
