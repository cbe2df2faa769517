/**
 * The team that this account helps right now, by its owner's id; 0 for the streamer's own. Only the service's website
 * keeps one.
 */
export const readTeamCookie = () =>
  Number(/(?:^|;\s*)sd_team=(\d{1,12})(?:;|$)/.exec(document.cookie)?.[1] ?? 0);
