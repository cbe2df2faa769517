// Local time as file names and the streamer's own texts have it, the same in every language.

export const twoDigits = (part: number) => String(part).padStart(2, '0');

/** "2026-01-31" */
export const localDay = (at = new Date()) =>
  `${at.getFullYear()}-${twoDigits(at.getMonth() + 1)}-${twoDigits(at.getDate())}`;

/** "23:59" */
export const localClock = (at = new Date()) => `${twoDigits(at.getHours())}:${twoDigits(at.getMinutes())}`;
