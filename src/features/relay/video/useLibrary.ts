/*
 * Joins the videos in the relay's status with two things held on this side: which are unticked,
 * and an order that was asked for but isn't confirmed yet. A move shows at once through `order`,
 * while its requests wait in line on the promise in `saving`. Ticks are only stored here; the
 * other changes go out through `act`.
 */
import { useRef, useState } from 'react';
import type { VideoStatus } from '#shared/contract/video.ts';
import { itemsOf } from '#shared/settings/rules.ts';
import { t } from '../../../i18n/index.ts';
import { keepJson, recallJson } from '../../../services/stored.ts';
import type { RelayState } from '../state/useRelay.ts';
import { inOrder, moved } from './playlist.ts';

/** The streamer's videos, which of them are ticked, and what can be done with one. */
export function useLibrary({ act, where }: RelayState, video: VideoStatus) {
  /** Kept from one start to the next: it may be a recording that nobody else shall see. */
  const place = `sendaro.video.leftOut.${where}`;
  // Keeps the unticked ids, not the ticked ones, so a video that was just added counts as ticked.
  const [leftOut, setLeftOut] = useState<ReadonlySet<unknown>>(() => new Set(itemsOf(recallJson(place))));
  /** The order that was asked for last, until the relay has it: the next move begins from there. */
  const [order, setOrder] = useState<readonly string[] | null>(null);
  const saving = useRef<Promise<unknown>>(Promise.resolve());
  const library = inOrder(video.library, order);
  const newest = useRef(order);

  function move(id: string, by: -1 | 1) {
    // Read from the ref, not the state: a second quick move builds on the first even before a new
    // render.
    const before = newest.current ?? library.map(one => one.id);
    const ids = moved(before, id, by);
    // The same array back means that nothing moved, so nothing is posted.
    if (ids === before) return;
    newest.current = ids;
    setOrder(ids);
    saving.current = saving.current.then(async () => {
      // Of several moves in line only the last is posted; the earlier ones find a newer list here
      // and end.
      if (newest.current !== ids) return;
      await act('POST /api/relay/videos/order', {
        body: { ids: [...ids] },
        failMessage: t("The order wasn't changed"),
      });
      // A move made during the request keeps its own order on show.
      if (newest.current !== ids) return;
      newest.current = null;
      setOrder(null);
    });
  }

  return {
    library,
    ticked: library.filter(({ id }) => !leftOut.has(id)),
    isTicked: (id: string) => !leftOut.has(id),
    tick(id: string, isIn: boolean) {
      const next = new Set(leftOut);
      if (isIn) next.delete(id);
      else next.add(id);
      setLeftOut(next);
      // Only ids still in the library are stored, so those of removed videos drop out.
      keepJson(
        place,
        library.flatMap(one => (next.has(one.id) ? one.id : [])),
      );
    },
    move,
    rename: (id: string, name: string) =>
      act('PATCH /api/relay/videos/:id', {
        params: { id },
        body: { name },
        failMessage: t("The name wasn't changed"),
      }),
    trim: (id: string, trimIn: number, trimOut: number) =>
      act('PATCH /api/relay/videos/:id', {
        params: { id },
        body: { trimIn, trimOut },
        failMessage: t("The trim wasn't saved"),
      }),
    remove: (id: string) =>
      act('DELETE /api/relay/videos/:id', { params: { id }, failMessage: t("That video wasn't removed") }),
    retry: (id: string) =>
      act('POST /api/relay/videos/:id/retry', { params: { id }, failMessage: t("It didn't start again") }),
  };
}
export type Library = ReturnType<typeof useLibrary>;
