/** Where the platforms keep the pictures of their emotes. */
export const TWITCH_EMOTE_URL = (id: string, { style = 'default', size = '1.0' } = {}) =>
  `https://static-cdn.jtvnw.net/emoticons/v2/${encodeURIComponent(id)}/${style}/dark/${size}`;
export const KICK_EMOTE_URL = (id: string) =>
  `https://files.kick.com/emotes/${encodeURIComponent(id)}/fullsize`;
