import { useState } from 'react';
import type { UpdatesSnapshot } from '#shared/contract/updates.ts';
import { t } from '../../i18n/index.ts';
import { useAskWhenConnected, useLive, usePage } from '../../live/index.tsx';
import { apiPostWithToast, apiRequest } from '../../services/api.ts';
import { usePoll } from '../../services/usePoll.ts';

const ASK_EVERY_MS = 60_000;

/** What is known of newer versions, null at first, and a way to hand in what came with an answer. */
export function useUpdates() {
  const { live } = usePage();
  return [useLive('updates'), (updates: UpdatesSnapshot) => live.updates.set(updates)] as const;
}

/** Looks for a newer version at once. */
export function useUpdateCheck() {
  const [, setUpdates] = useUpdates();
  const [isChecking, setChecking] = useState(false);

  async function check() {
    setChecking(true);
    const answer = await apiPostWithToast('POST /api/updates/check', {
      failMessage: t("Couldn't check for updates"),
    });
    setChecking(false);
    if (answer?.updates) setUpdates(answer.updates);
  }
  return { check, isChecking };
}

/** Keeps it current; stands once in the window. The server tells of changes, but not at the start. */
export function useUpdatesFeed() {
  const { live } = usePage();
  function ask() {
    const known = live.updates.now();
    apiRequest('GET /api/updates').then(
      // A frame that came meanwhile is newer.
      ({ updates }) => live.updates.now() === known && live.updates.set(updates),
      () => {},
    );
  }
  useAskWhenConnected(ask);
  usePoll(ask, ASK_EVERY_MS, { atOnce: false });
}
