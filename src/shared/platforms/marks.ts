import {
  type SimpleIcon,
  siBilibili,
  siCloudflare,
  siDailymotion,
  siFacebook,
  siInstagram,
  siKakao,
  siKick,
  siKofi,
  siMixcloud,
  siNaver,
  siObsstudio,
  siPicartodottv,
  siRumble,
  siSteam,
  siStreamlabs,
  siSubstack,
  siTelegram,
  siTiktok,
  siTwitch,
  siVimeo,
  siVk,
  siX,
  siYoutube,
} from 'simple-icons';

/** How a platform or service is drawn in one colour: its sign as a path in a box of 24 by 24, or a few letters. */
export type Mark = { color: string; path: string } | { color: string; ink: string; letters: string };

const WHITE = '#ffffff';
const DARK = '#0b0d12';

const drawn = ({ path, hex }: SimpleIcon): Mark => ({ color: `#${hex}`, path });
const lettered = (letters: string, color: string, ink = WHITE): Mark => ({ letters, color, ink });

const MARKS: Readonly<Record<string, Mark>> = {
  twitch: drawn(siTwitch),
  youtube: drawn(siYoutube),
  kick: drawn(siKick),
  tiktok: drawn(siTiktok),
  instagram: drawn(siInstagram),
  facebook: drawn(siFacebook),
  rumble: drawn(siRumble),
  kofi: drawn(siKofi),
  // Places to stream to that the app has no chat with
  x: drawn(siX),
  linkedin: lettered('in', '#0a66c2'),
  picarto: drawn(siPicartodottv),
  steam: drawn(siSteam),
  vimeo: drawn(siVimeo),
  dailymotion: drawn(siDailymotion),
  mixcloud: drawn(siMixcloud),
  telegram: drawn(siTelegram),
  vk: drawn(siVk),
  bilibili: drawn(siBilibili),
  soop: lettered('S', '#0545b1'),
  chzzk: lettered('CZ', '#00ffa3', DARK),
  nimo: lettered('N', '#6c3ce9'),
  vaughn: lettered('V', '#b3202a'),
  joystick: lettered('J', '#d6336c'),
  amazon: lettered('a', '#ff9900', DARK),
  substack: drawn(siSubstack),
  fc2: lettered('FC2', '#e8380d'),
  navertv: drawn(siNaver),
  douyu: lettered('DY', '#ff5d23', DARK),
  huya: lettered('HY', '#ffa200', DARK),
  mux: lettered('M', '#fa50b5', DARK),
  cloudflare: drawn(siCloudflare),
  ivs: lettered('IVS', '#ff9900', DARK),
  custom: lettered('RTMP', '#33355c'),
  srt: lettered('SRT', '#33355c'),
  trovo: lettered('T', '#19d65c', DARK),
  dlive: lettered('D', '#ffd300', DARK),
  kakaotv: drawn(siKakao),
  // Tip services and programs
  streamlabs: drawn(siStreamlabs),
  streamelements: lettered('SE', '#1b3ffb'),
  tipeee: lettered('T', '#d6374a'),
  fourthwall: lettered('4', '#0f5cff'),
  obs: drawn(siObsstudio),
};

/** Null for what nobody knows. Pages that want the picture in its own colours take the registry's `logo`. */
export const markOf = (id: string): Mark | null => (Object.hasOwn(MARKS, id) ? MARKS[id]! : null);
