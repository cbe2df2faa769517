/** From 0 to 1: below it nobody hears anything. */
export const SILENT = 0.05;

/** Null for an unknown volume, which is -1. */
export const percent = (volume: number) => (volume < 0 ? null : `${Math.round(volume * 100)}%`);
/** An unknown volume is below nothing. */
export const isBelow = ({ volume }: { volume: number }, limit: number) => volume >= 0 && volume < limit;
