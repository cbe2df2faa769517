/*
 * Sums up what the memory holds of this stream's broadcasts: the list, a phase, and at most one
 * notice about who can watch. broadcastsOf joins what was remembered with what is on air, and
 * isMoreOpen then finds those seen by more people than asked, or by fewer. Nothing is asked of
 * YouTube here and the memory isn't changed, so a failed check can build a report too, with an
 * empty onAir.
 */
import type { YoutubeBroadcast, YoutubeLiveState } from '#shared/contract/youtubeLive.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { type Broadcast, PRIVACY } from './calls.ts';
import type { Memory } from './memory.ts';

/**
 * A smaller index in PRIVACY means more viewers. A value that isn't in the list has index -1 and
 * counts as more open than those that are.
 */
export const isMoreOpen = (privacy: string, than: string) => PRIVACY.indexOf(privacy) < PRIVACY.indexOf(than);

function broadcastsOf({ started, privacy: notes }: Memory, live: readonly Broadcast[]): YoutubeBroadcast[] {
  const view = (id: string, fields: Omit<YoutubeBroadcast, 'id' | 'url' | 'privacyError'>) => ({
    id,
    ...fields,
    url: `https://www.youtube.com/watch?v=${encodeURIComponent(id)}`,
    privacyError: notes.get(id)?.error ?? '',
  });
  // For who may watch, the note counts first, then what is on air, then what was remembered.
  const went = [...started].map(([id, { title, privacy, asked, created }]) => {
    const now = live.find(one => one.id === id);
    const note = notes.get(id);
    return view(id, {
      title: now?.title ?? title,
      privacy: note?.now ?? now?.privacy ?? privacy,
      asked: note?.asked ?? asked,
      created,
    });
  });
  // One that isn't in `started` is listed if its privacy was changed, or is still more open than
  // asked.
  const changed = [...notes]
    .filter(([id, note]) => !started.has(id) && (note.now !== note.first || isMoreOpen(note.now, note.asked)))
    .map(([id, { title, now, asked }]) => view(id, { title, privacy: now, asked, created: false }));
  return [...went, ...changed];
}

/** What the app did on YouTube by itself, and what the streamer should know of it. */
export function autoReport(
  memory: Memory,
  {
    receiving,
    live,
    error,
    onAir,
  }: { receiving: boolean; live: boolean; error: string; onAir: readonly Broadcast[] },
  t: Translate,
): NonNullable<YoutubeLiveState['auto']> {
  const broadcasts = broadcastsOf(memory, onAir);
  const exposed = broadcasts.find(({ privacy, asked }) => isMoreOpen(privacy, asked));
  // One of the streamer's own that is more private than asked gets no notice.
  const held = broadcasts.find(({ created, privacy, asked }) => created && isMoreOpen(asked, privacy));
  let notice = '';
  if (exposed) {
    const { privacy, asked, privacyError } = exposed;
    const values = { title: exposed.title || t('Live stream'), privacy, asked, why: privacyError };
    notice = privacyError
      ? t(
          'Your YouTube stream "{title}" is {privacy}, not {asked}: anyone can watch it. Sendaro couldn\'t change it ({why}). Make it {asked} in YouTube Studio now, or end the stream.',
          values,
        )
      : t(
          'Your YouTube stream "{title}" is {privacy}, not {asked}: anyone can watch it. Sendaro couldn\'t change it. Make it {asked} in YouTube Studio now, or end the stream.',
          values,
        );
  } else if (held) {
    notice = t(
      'YouTube made "{title}" {privacy}, not {asked}. YouTube holds broadcasts from apps it hasn\'t reviewed yet to private; change it in YouTube Studio for now.',
      { title: held.title, privacy: held.privacy, asked: held.asked },
    );
  }
  // The order counts: an error hides the rest, and "receiving" means that YouTube doesn't get the
  // stream yet.
  const phase = error ? 'error' : !receiving ? 'receiving' : live ? 'live' : 'starting';
  return { phase, broadcasts, error, exposed: exposed?.id ?? '', notice };
}
