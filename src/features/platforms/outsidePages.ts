// Pages of outside services on which a streamer finds what the app asks for.

const GOOGLE = 'https://console.cloud.google.com';
/**
 * With "as const" the addresses are read-only and keep their literal types.
 */
export const GOOGLE_CONSOLE_PAGES = {
  project: `${GOOGLE}/projectcreate`,
  youtubeApi: `${GOOGLE}/apis/library/youtube.googleapis.com`,
  overview: `${GOOGLE}/auth/overview`,
  audience: `${GOOGLE}/auth/audience`,
  clients: `${GOOGLE}/auth/clients`,
} as const;

export const KICK_DEVELOPER_PAGE = 'https://kick.com/settings/developer';
export const EULERSTREAM_PAGE = 'https://www.eulerstream.com';
export const RUMBLE_LINK_PAGE = 'https://rumble.com/account/livestream-api';
export const TUNNEL_PAGE = 'https://ngrok.com/download';
/**
 * The part after # never reaches the server; the page itself reads it to open the right settings.
 */
export const STREAMLABS_TOKEN_PAGE = 'https://streamlabs.com/dashboard#/settings/api-settings';
/**
 * TokenForm's steps describe what is found on these token pages, so an address and its steps have
 * to change together.
 */
export const STREAMELEMENTS_TOKEN_PAGE = 'https://streamelements.com/dashboard/account/channels';
export const TIPEEE_KEY_PAGE = 'https://www.tipeeestream.com/dashboard/api-key';
