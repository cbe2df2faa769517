const tidy = (name: string) => name.trim().toLowerCase();

/** Names that the streamer typed, whatever their case. */
export const isSameName = (one: string, other: string) => tidy(one) === tidy(other);
