import type { BrbClipView, BrbStatus } from '#shared/contract/brbClips.ts';
import { isObject, isText } from '#shared/settings/rules.ts';

/**
 * What the clip in use was made from: one of the shelf, or a template with its texts. The relay knows its name alone,
 * which several may share.
 */
export interface Origin {
  /** "clip:…" or "look:…". */
  of: string;
  name: string;
  at: number;
  made: string;
}

type Clip = Pick<BrbStatus, 'name' | 'at' | 'made' | 'ready'>;

export const originOf = (of: string, { name, at, made }: Clip): Origin => ({
  of,
  name,
  at,
  made: JSON.stringify(made),
});

export const readOrigin = (saved: unknown): Origin | null =>
  isObject(saved) && isText(saved.of) && isText(saved.name) ? (saved as unknown as Origin) : null;

/** It is made anew whenever OBS's output changes: the same clip for another output. */
const isSame = (origin: Origin, { name, at, made }: Clip) =>
  name === origin.name && (at === origin.at || JSON.stringify(made) !== origin.made);

export const isInUse = (of: string, origin: Origin | null, clip: Clip | undefined) =>
  clip?.ready === true && origin !== null && origin.of === of && isSame(origin, clip);

/** The clip of the shelf that viewers will get; "" for none of them. */
export function shelfClipInUse(
  clips: readonly BrbClipView[],
  origin: Origin | null,
  clip: Clip | undefined,
): string {
  if (!clip?.ready) return '';
  if (origin && isSame(origin, clip)) {
    return clips.find(({ id }) => origin.of === `clip:${id}`)?.id ?? '';
  }
  // Sent from elsewhere: the name tells, where only one has it.
  const named = clips.filter(({ name, failed }) => name === clip.name && !failed);
  return named.length === 1 ? named[0]!.id : '';
}
