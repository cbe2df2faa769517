import { useEffect, useState } from 'react';
import type { BrbClipView } from '#shared/contract/brbClips.ts';
import { t } from '../../../i18n/index.ts';
import { APP_BASE } from '../../../services/address.ts';
import { apiRequest } from '../../../services/api.ts';
import type { ClipInUse } from './useClipInUse.ts';

export const clipAddress = (id: string) => `${APP_BASE}/api/brb-library/${encodeURIComponent(id)}/file`;

/** What the streamer may choose as a clip. */
export const CLIP_FILES = 'video/*,image/png,image/jpeg,image/webp,image/bmp,image/gif';

/** The streamer's own clips on this PC, to switch between. */
export function useClips(use: ClipInUse['use']) {
  const [clips, setClips] = useState<readonly BrbClipView[] | null>(null);
  const [error, setError] = useState('');
  /** "add", or the id of the clip that is being fetched and sent. */
  const [busy, setBusy] = useState('');

  async function load() {
    try {
      setClips((await apiRequest('GET /api/brb-library')).clips);
    } catch {
      setClips(old => old ?? []);
      setError(t("Couldn't load your clips. Open this page again in a moment."));
    }
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, when the page opens.
  useEffect(() => void load(), []);

  /** Onto the shelf, where that works, and in any case into use. */
  async function add(file: File) {
    setBusy('add');
    setError('');
    let kept: BrbClipView | undefined;
    try {
      const answer = await apiRequest('POST /api/brb-library', {
        rawBody: file,
        headers: {
          'content-type': 'application/octet-stream',
          'X-Filename': encodeURIComponent(file.name),
        },
      });
      [kept] = answer.clips;
      setClips(answer.clips);
    } catch (failure) {
      setError((failure as Error).message || t("It's in use, but couldn't be kept in your clips."));
    }
    await use(file, kept ? `clip:${kept.id}` : '');
    setBusy('');
  }

  async function choose({ id, name }: BrbClipView) {
    setBusy(id);
    setError('');
    const answer = await fetch(clipAddress(id)).catch(() => null);
    if (answer?.ok) {
      const file = new File([await answer.blob()], name);
      await use(file, `clip:${id}`);
    } else {
      setError(t("That clip couldn't be opened. Remove it and add it again."));
      await load();
    }
    setBusy('');
  }

  async function remove(id: string) {
    setError('');
    try {
      setClips((await apiRequest('DELETE /api/brb-library/:id', { params: { id } })).clips);
    } catch {
      setError(t("That clip wasn't removed. Try again."));
    }
  }

  /** What the relay made of a clip: an empty reason clears the mark. */
  async function mark(id: string, reason: string) {
    // Before the list is there, any may be marked.
    const isMarked = !clips || clips.some(clip => clip.id === id && clip.failed);
    if (!reason && !isMarked) return;
    const answer = await apiRequest('POST /api/brb-library/:id/failed', {
      params: { id },
      body: { error: reason },
    }).catch(() => null);
    // The streamer has been told at the clip in use, too.
    if (answer) setClips(answer.clips);
  }

  return { clips, error, busy, add, choose, remove, mark };
}
export type Clips = ReturnType<typeof useClips>;
