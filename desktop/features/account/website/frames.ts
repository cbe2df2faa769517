import type { Frame } from '#shared/contract/index.ts';
import { membersOf } from '#shared/settings/rules.ts';
import { staysHere, withoutOwn } from '../staysHere.ts';
import { shownConfig, shownSettings } from './settings.ts';
import { HIDDEN_SECTIONS, SOUND_FRAMES } from './whatWebsiteMay.ts';

/** Frames name their type first. */
const TYPE = /^\{"type":"([^"]+)"/;

/** What engines write by themselves: nothing of a hidden section, and of the actions nothing at all. */
const shownValues = (values: object) =>
  Object.fromEntries(
    Object.entries(values)
      .map(([path, value]) => ({ path, value, steps: path.split('.') }))
      .filter(({ steps: [section = '', ...names] }) => {
        const isShown = section !== 'actions' && !HIDDEN_SECTIONS.has(section);
        return isShown && !names.some(name => staysHere(name, section));
      })
      .map(({ path, value, steps }) => [path, withoutOwn(value, staysHere, steps.at(-1))]),
  );

/** A live message as the website may see it, or null where it gets none. Chat passes as it is, letter by letter. */
export function shownFrame(text: string): string | null {
  const [, type = ''] = TYPE.exec(text) ?? [];
  if (SOUND_FRAMES.has(type)) return null;
  if (!['hello', 'settings', 'settingsOwned'].includes(type)) return text;
  const frame = JSON.parse(text) as Frame;
  switch (frame.type) {
    case 'hello':
      return JSON.stringify({ ...frame, config: shownConfig(frame.config) });
    case 'settings':
      return JSON.stringify({ ...frame, settings: shownSettings(membersOf(frame.settings)) });
    case 'settingsOwned':
      return JSON.stringify({ ...frame, values: shownValues(frame.values) });
    default:
      return text;
  }
}
