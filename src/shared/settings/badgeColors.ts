const tint = (color: string) => ({ enabled: true, color });

/** What each badge gives to the rows of the chat windows, until the streamer picks others. */
export const BADGE_COLORS = {
  moderator: tint('#25f4ee'),
  fansClub: tint('#f472b6'),
  topGifter: tint('#ffd166'),
  userGrade: tint('#60a5fa'),
  subscriber: tint('#38bdf8'),
  newSubscriber: tint('#38bdf8'),
  vip: tint('#f472b6'),
  broadcaster: tint('#fb7185'),
};
