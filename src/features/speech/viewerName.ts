/** As read-aloud knows viewers: streamers type or paste them in any form. */
export const viewerName = (typed: string) => typed.trim().replace(/^@/, '').toLowerCase();
