/*
 * Turns a reply of unknown shape into voices: the first path in `LISTS` that holds a list wins,
 * and each entry is then read through `FIELDS`.
 */
import type { SpeakerBotVoice } from '#shared/contract/speech.ts';
import { isList, own, toText } from '#shared/settings/rules.ts';

/** Versions of Speaker.bot name the same things differently. */
const LISTS = [
  ...['aliases', 'voiceAliases', 'voices'],
  ...['data.aliases', 'data.voices', 'result.aliases', 'result.voices', 'data', 'result'],
];
/**
 * Order is preference: { name: 'Brian' } has no alias field before `name`, so its alias becomes
 * 'Brian' too.
 */
const FIELDS = {
  id: ['id', 'aliasId', 'voiceId'],
  alias: ['alias', 'aliasName', 'voiceAlias', 'name', 'voice'],
  name: ['name', 'aliasName', 'alias', 'voice'],
};

const at = (value: unknown, path: string) => path.split('.').reduce(own, value);
/** An empty text is an answer too. */
const first = (voice: unknown, names: readonly string[]) =>
  names.map(name => own(voice, name)).find(value => value !== undefined && value !== null);

export function readVoices(reply: unknown): SpeakerBotVoice[] {
  // An empty list also ends the search, so empty `aliases` hide filled `voices`.
  const listed = LISTS.map(path => at(reply, path)).find(isList) ?? [];
  return listed
    .map(voice => ({
      id: toText(first(voice, FIELDS.id)),
      alias: toText(first(voice, FIELDS.alias)),
      name: toText(first(voice, FIELDS.name) ?? '(unnamed)'),
    }))
    .filter(({ alias, name }) => alias || name);
}
