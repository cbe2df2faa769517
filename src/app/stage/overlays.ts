import { placeOf } from '../../components/nav/index.ts';
import type { ChosenProfiles } from '../state/profileEdits.ts';

interface Overlay {
  /** Its address in OBS, without the server. */
  link: string;
  /** The profile that the link may name, and its parameter. */
  profile?: [list: keyof ChosenProfiles, parameter: string];
  /** What the stage shows of it: an address of its own, or a part of this window. */
  preview: `/?${string}` | 'chat' | 'speech';
}

const CHAT: Overlay = { link: '/?obs=1', profile: ['chat', 'profile'], preview: 'chat' };

/** One whose preview shows examples while there is nothing else. */
const widget = (view: string): Overlay => ({ link: `/?view=${view}`, preview: `/?view=${view}&preview=1` });

/** The overlay that a page shapes, by its tab or by its entry of the navigation. */
const OVERLAYS: Partial<Record<string, Overlay>> = {
  overlay: CHAT,
  alertBox: { link: '/?view=alertbox', preview: '/?view=alertbox' },
  tts: { link: '/?obs=tts', preview: 'speech' },
  goals: widget('goals'),
  timer: widget('timer'),
  wheel: widget('wheel'),
  labels: widget('labels'),
  eventList: widget('eventlist'),
};

export const overlayOf = (tab: string) => OVERLAYS[tab] ?? OVERLAYS[placeOf(tab)?.item.key ?? ''] ?? CHAT;

/** The address that OBS loads for the look that is being edited. */
export function overlayLink(
  { link, profile: [list, parameter] = ['chat', ''] }: Overlay,
  chosen: ChosenProfiles,
) {
  const id = parameter && chosen[list];
  return id ? `${link}&${parameter}=${encodeURIComponent(id)}` : link;
}
