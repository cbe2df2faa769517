/** Words that are the same in every language. */
export const NAMES =
  /\b(?:Sendaro|OBS(?: Studio)?|Twitch|YouTube|TikTok|Kick|Instagram|Facebook|Rumble|Ko-fi|Discord|Spotify|Nunito|VRChat|sk-ant|Speaker\.bot|px|ms|[KMG]?B)\b/gi;
