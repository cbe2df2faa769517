/** Names that the streamer typed, whatever their case. */
export const isSameName = (one: string, other: string) => one.toLowerCase() === other.toLowerCase();
