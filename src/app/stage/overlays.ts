import { placeOf } from '../../components/nav/index.ts';
import type { ChosenProfiles } from '../../live/profileEdits.ts';

interface Overlay {
  /** Its address in OBS, without the server. */
  link: string;
  /** The profile that the link may name, and its parameter. */
  profile?: [list: keyof ChosenProfiles, parameter: string];
  /** What the stage shows of it: an address of its own, or a part of this window. */
  preview: `/?${string}` | 'chat' | 'speech';
  /** The same with everything at once that otherwise takes turns. */
  whole?: `/?${string}`;
}

const CHAT: Overlay = { link: '/?obs=1', profile: ['chat', 'profile'], preview: 'chat' };

/** One whose preview shows examples while there is nothing else. */
const widget = (view: string): Overlay => ({ link: `/?view=${view}`, preview: `/?view=${view}&preview=1` });

/** The overlay that a page shapes, by its tab or by its entry of the navigation. */
const OVERLAYS: Partial<Record<string, Overlay>> = {
  overlay: CHAT,
  alertBox: { link: '/?view=alertbox', preview: '/?view=alertbox' },
  vrAlerts: { link: '/?view=giftalert', preview: '/?view=giftalert' },
  tts: { link: '/?obs=tts', preview: 'speech' },
  goals: widget('goals'),
  timer: widget('timer'),
  polls: widget('poll'),
  wheel: widget('wheel'),
  labels: widget('labels'),
  eventList: widget('eventlist'),
  emoteWall: widget('emotewall'),
  tiktokLikes: { ...widget('tiktoklikes'), profile: ['likes', 'likesProfile'] },
  tiktokJoins: widget('tiktokjoins'),
  carrousel: {
    link: '/?view=carrousel',
    profile: ['carrousel', 'carrouselProfile'],
    preview: '/?view=carrousel',
    whole: '/?view=carrousel&preview=all',
  },
};

export const overlayOf = (tab: string) => OVERLAYS[tab] ?? OVERLAYS[placeOf(tab)?.item.key ?? ''] ?? CHAT;

/** An address of the overlay with the profile that is being edited. */
export function withProfile(
  address: string,
  { profile: [list, parameter] = ['chat', ''] }: Overlay,
  chosen: ChosenProfiles,
) {
  const id = parameter && chosen[list];
  return id ? `${address}&${parameter}=${encodeURIComponent(id)}` : address;
}
