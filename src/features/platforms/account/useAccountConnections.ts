/*
 * Keeps the view of the account's connections up to date and offers the actions on it. The view
 * arrives from the first request, from live messages that are merged in, from polling while a
 * sign-in is open in the browser, and from the answer to each action. Actions run through `act`,
 * which marks them in `busy`, stores the answer and shows a toast on failure. How a browser
 * sign-in ended is not part of an action's answer, so `useOutcomes` watches the view for it.
 */
import { useCallback, useEffect, useRef, useState } from 'react';
import type { AccountConnectionsView, AccountPlatform } from '#shared/contract/accountConnections.ts';
import { platformLabel } from '#shared/platforms/list.ts';
import { toast } from '../../../components/layers/index.ts';
import { t } from '../../../i18n/index.ts';
import { usePanel } from '../../../live/panel.ts';
import { apiRequest } from '../../../services/api.ts';
import { usePoll } from '../../../services/usePoll.ts';

/**
 * The pause between two requests while a sign-in is under way, in milliseconds.
 */
const FOLLOW_MS = 3000;

type Ended = NonNullable<AccountConnectionsView['lastSignIn']>;

function tellOutcome({ platform, state, name, error }: Ended) {
  const label = platformLabel(platform);
  if (state === 'done') {
    const who = name ? t('{name} ({platform})', { name, platform: label }) : t('Your account');
    toast(t('{name} is connected to your Sendaro account.', { name: who }), 'success');
  } else {
    toast.error(error || t("The {platform} sign-in didn't finish. Try again.", { platform: label }));
  }
}

/** Tells how each sign-in in the browser ended, but not what ended before this page was opened. */
function useOutcomes(view: AccountConnectionsView | null) {
  // Three states: undefined until a view has been seen, null when the view had no finished
  // sign-in, and otherwise the time of the last one.
  const told = useRef<number | null | undefined>(undefined);
  useEffect(() => {
    if (!view) return;
    const { lastSignIn } = view;
    const before = told.current;
    // Noted before the comparison and also when nothing is told, so the same outcome isn't
    // announced again by the next view.
    told.current = lastSignIn?.at ?? null;
    // If the first view has `at` 100, nothing is told, as that ended earlier. A later view with
    // 200 brings a toast, and further views with 200 bring none. After a first view without any
    // sign-in, `before` is null, so the first outcome is told.
    if (before !== undefined && lastSignIn && lastSignIn.at !== before) tellOutcome(lastSignIn);
  }, [view]);
}

/** The platform sign-ins that the streamer's Sendaro account keeps, and what can be done with them. */
export function useAccountConnections(open: boolean, expectYoutube: () => void) {
  const {
    value: view,
    ask,
    set,
  } = usePanel<AccountConnectionsView>(() => apiRequest('GET /api/account-connections'), {
    // A live message may carry only some of the fields; the others keep their old values.
    accountConnections: (old, { accountConnections }) => ({ ...old, ...accountConnections }),
  });
  /** One action at a time, by its key; empty for none. */
  const [busy, setBusy] = useState('');
  useOutcomes(view);
  usePoll(ask, view?.signingIn ? FOLLOW_MS : null);

  /** Has the account's list read anew first. Without an answer, what is known stays. */
  const refresh = useCallback(async () => {
    try {
      // `fresh` is what sets this apart from the first request and the polling, which ask without
      // it.
      set(await apiRequest('GET /api/account-connections', { query: { fresh: '1' } }));
    } catch (error) {
      console.warn(`[platforms] the account's connections: ${(error as Error).message}`);
    }
  }, [set]);
  // Runs at each opening. `refresh` depends on `set` alone, so the effect isn't started again by
  // every render as long as `set` stays the same function.
  useEffect(() => {
    if (open) void refresh();
  }, [open, refresh]);

  // A failed request ends in a toast and leaves the view as it was, so callers need not handle a
  // rejection. It doesn't look at `busy` itself: the buttons and switches hold back a second
  // action by being disabled while the key is set.
  async function act(
    key: string,
    request: () => Promise<AccountConnectionsView | { view: AccountConnectionsView }>,
  ) {
    setBusy(key);
    try {
      const answer = await request();
      // Some requests answer with the view itself and others wrap it in `view`. This tells them
      // apart, so the view must not get a field of that name.
      set('view' in answer ? answer.view : answer);
    } catch (error) {
      toast.error((error as Error).message);
    }
    setBusy('');
  }

  return {
    view,
    busy,
    /** The account keeps the sign-ins, and every Connect button goes through it. */
    isActive: view?.active === true,
    isSigningIn: Boolean(view?.signingIn),
    refresh,
    begin(platform: AccountPlatform) {
      // Called before the request goes out, so the caller is prepared by the time an answer comes.
      if (platform === 'youtube') expectYoutube();
      return act(`begin:${platform}`, () =>
        apiRequest('POST /api/account-connections/:platform/start', { params: { platform } }),
      );
    },
    cancel: () => act('cancel', () => apiRequest('POST /api/account-connections/cancel')),
    use(id: string) {
      // Only the id is given, so the platform is looked up in the current view. An unknown id
      // skips the call, and the request is still sent.
      if (view?.connections.find(row => row.id === id)?.platform === 'youtube') expectYoutube();
      return act(`use:${id}`, () => apiRequest('POST /api/account-connections/use/:id', { params: { id } }));
    },
    setOn: (id: string, on: boolean) =>
      act(`on:${id}`, () =>
        apiRequest('POST /api/account-connections/enabled/:id', { params: { id }, body: { on } }),
      ),
  };
}
export type AccountConnections = ReturnType<typeof useAccountConnections>;
