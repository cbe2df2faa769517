/*
 * Judges the conditions that tips wait for, and derives the values that their texts name. Terms
 * are gathered from the current carrousel and all saved profiles, reduced to one entry per key,
 * and then judged together against a single snapshot. Settings are read again on each call, so
 * changes count at once and nothing is cached here.
 */
import { CONDITION_MANIFEST, type ConditionId, conditionKey, isCondition } from '#shared/conditions.ts';
import { itemsOf, own, toText } from '#shared/settings/rules.ts';
import { namesSong } from '../../../lib/namesSong.ts';
import type { Settings } from '../../../store/index.ts';
import { deriveAppVars, isReadAloud } from './appVars.ts';

interface Deps {
  settings: () => Settings;
  /** In small letters. */
  listProcesses: () => Promise<ReadonlySet<string>>;
}

/**
 * The caller brings the first two fields; `evaluateAll` adds `programs` itself.
 */
interface Now {
  liveStates: Record<string, boolean>;
  connStatus: Record<string, { state: string }>;
  programs: ReadonlySet<string>;
}

const carrouselsOf = ({ carrouselOverlay, carrouselProfiles }: Settings) => [
  carrouselOverlay,
  ...itemsOf(carrouselProfiles).map(profile => own(profile, 'carrouselOverlay')),
];

/** Every term of every carrousel: the form of older versions first, one condition per tip. */
function termsOf(settings: Settings) {
  // Profiles and rules are read with `own` and `itemsOf`, as saved ones may lack a field or hold
  // `null`. In the older form `args[index]` may be undefined, which `toText` below turns into an
  // empty argument.
  const terms = carrouselsOf(settings).flatMap(carrousel => {
    const args = itemsOf(own(carrousel, 'tipConditionArgs'));
    return [
      ...itemsOf(own(carrousel, 'tipConditions')).map((type, index) => ({ type, arg: args[index] })),
      ...itemsOf(own(carrousel, 'tipRules')).flatMap(rule => itemsOf(own(rule, 'terms'))),
    ];
  });
  return terms.map(term => ({ type: toText(own(term, 'type')), arg: toText(own(term, 'arg')) }));
}

/** Judges what the tips wait for, and finds the values that their texts name. */
export function createConditions({ settings, listProcesses }: Deps) {
  const hasMusic = () => settings().music.enabled === true;

  // The record type demands a judge for every condition id. Arguments arrive trimmed and in small
  // letters, so "Kick" finds the entry `kick`. Looking up with `own` keeps inherited names such as
  // `constructor` from being found.
  const isTrue: Record<ConditionId, (wanted: string, now: Now) => boolean> = {
    always: () => true,
    'music-enabled': hasMusic,
    'song-requests-on': hasMusic,
    'tts-on': () => isReadAloud(settings().tts),
    'tts-off': () => !isReadAloud(settings().tts),
    'process-running': (name, { programs }) => programs.has(name),
    'platform-live': (id, { liveStates }) => own(liveStates, id) === true,
    'platform-connected': (id, { connStatus }) =>
      toText(own(own(connStatus, id), 'state')).toLowerCase() === 'connected',
  };

  return {
    /** Only what some tip waits for, each once. */
    async evaluateAll(now: Omit<Now, 'programs'>): Promise<Record<string, boolean>> {
      // `always` is there from the start, so the answer holds it even when no tip waits for
      // anything.
      const wanted = new Map<string, { type: ConditionId; arg: string }>([
        ['always', { type: 'always', arg: '' }],
      ]);
      for (const { type, arg } of termsOf(settings())) {
        // Unknown types are left out, and equal keys fall together. The key is made from the
        // argument as saved; only the judge gets the trimmed one.
        if (isCondition(type)) wanted.set(conditionKey(type, arg), { type, arg });
      }
      const watchesPrograms = [...wanted.values()].some(({ type }) => type === 'process-running');
      // Programs are listed at most once per call. If that fails, the whole call rejects and no
      // partial answer is given.
      const programs = watchesPrograms ? await listProcesses() : new Set<string>();
      return Object.fromEntries(
        [...wanted].map(([key, { type, arg }]) => [
          key,
          isTrue[type](arg.trim().toLowerCase(), { ...now, programs }),
        ]),
      );
    },
    /** Whether a tip does. */
    nameSong: () => carrouselsOf(settings()).some(carrousel => namesSong(itemsOf(own(carrousel, 'tips')))),
    deriveAppVars: (now: Parameters<typeof deriveAppVars>[1]) => deriveAppVars(settings().tts, now),
    manifest: CONDITION_MANIFEST,
  };
}
export type Conditions = ReturnType<typeof createConditions>;
