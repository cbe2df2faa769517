import { useEffect, useSyncExternalStore } from 'react';
import type { RelaySettings } from '#shared/contract/cloudRelay.ts';
import type { Where } from '#shared/contract/relay.ts';
import { t } from '../../../i18n/index.ts';
import { useAppWindow, useLive } from '../../../live/index.tsx';
import type { Derived } from '../../../live/slice.ts';
import { isRemoteMode } from '../../../services/address.ts';
import { useKeptAnswer } from '../../../services/useAnswer.ts';
import { askCloudLink, useCloudLink } from '../../account/index.ts';
import { createRelay, type Relay } from './relay.ts';
import { goesPast, SILENT_AFTER } from './watchable.ts';

const onSignedOut = () => void askCloudLink();
export const RELAYS = {
  cloud: createRelay({ isCloud: true, onSignedOut }),
  pc: createRelay({ isCloud: false, onSignedOut }),
};

/** The account whose relay the window knows; "" for none. */
let owner = '';

/** Polls in a row that may go unanswered before the page says that the relay doesn't answer. */
const OFFLINE_AFTER = 3;

const useShown = <Value>({ subscribe, shown }: Pick<Derived<Value>, 'subscribe' | 'shown'>) =>
  useSyncExternalStore(subscribe, shown);

/** Drawn for each status, and not for each question. */
const useStatus = ({ status }: Relay) => useSyncExternalStore(status.subscribe, () => status.now().value);

/**
 * On the service's website: when the PC last answered, once it doesn't any more. 0 while it does. Chat and all else
 * that the page shows are from then.
 */
export function useSilentSince() {
  const where = useLive('settings', ({ relay }) => relay.where);
  const { fails, lastOkAt } = useShown(RELAYS[where === 'pc' ? 'pc' : 'cloud'].connection);
  return isRemoteMode && fails >= SILENT_AFTER ? lastOkAt : 0;
}

/**
 * The relay that sends the stream, on this PC or in the cloud: how it stands, and all that pages ask of it. One state
 * for the whole window, kept fresh while somebody shows it. Without `isWatched` nobody is asked.
 */
export function useRelay({ isWatched = true } = {}) {
  const page = useAppWindow();
  const ownSettings = useLive('settings', ({ relay }) => relay);
  const where: Where = ownSettings.where === 'pc' ? 'pc' : 'cloud';
  const isCloud = where === 'cloud';
  const relay = RELAYS[where];
  const { link } = useCloudLink();
  const account = link?.signedIn ? `${link.email} ${link.url}` : '';
  useEffect(() => {
    if (!isWatched) return undefined;
    if (isCloud && account !== owner) {
      owner = account;
      relay.status.set(null);
    }
    return !isCloud || account ? relay.watch(page) : undefined;
  }, [relay, page, isWatched, isCloud, account]);

  const status = useStatus(relay);
  const phase = useLive('liveState', state => state?.stream.phase) ?? 'off';
  const steadySince = useLive('liveState', state => state?.stream.steadySince) ?? 0;
  const connection = useShown(relay.connection);
  const presets = useKeptAnswer(relay.presets);
  const settings = isCloud ? status?.settings : ownSettings;

  /** Changes fields of the relay's settings where they are kept. */
  async function setRelay(patch: Partial<RelaySettings>) {
    if (isCloud) return relay.saveInCloud(patch);
    page.updateSetting('relay', old => ({ ...old, ...patch }));
    const isSaved = await page.saved();
    if (isSaved) void relay.status.ask();
    return isSaved;
  }

  return {
    where,
    /** For the words alone: what it can do, its status says. */
    isCloud,
    /** Null while it isn't known whether the app is signed in. */
    link,
    /** Whether the relay's own pages can be shown, and if not, why. */
    stands: standingOf({
      isCloud,
      isSignedIn: account !== '',
      isLinkKnown: link !== null,
      hasSettings: Boolean(settings),
      fails: connection.fails,
    }),
    status,
    /** A stream runs, and nothing of it comes in there. */
    isPassedBy: goesPast(status, { phase, steadySince, fails: connection.fails }),
    /** Those of the place that sends: in the cloud, the account's copy. */
    settings: settings ?? ownSettings,
    isOffline: connection.fails >= OFFLINE_AFTER,
    connection,
    isBusy: useShown(relay.pending) > 0,
    presets: presets.value ?? [],
    presetsError: presets.error?.message ?? '',
    upload: useShown(relay.upload),
    keyRenewedAt: useShown(relay.keyRenewedAt),

    reload: relay.status.ask,
    reloadPresets: presets.ask,
    setRelay,
    act: relay.act,
    takeStatus: relay.takeStatus,
    uploadClip: relay.uploadClip,
    clearClip: relay.clearClip,
    renewKey: relay.renewKey,
    readiness: relay.readiness,

    toggleDestination: (id: string, enabled: boolean) =>
      relay.act('POST /api/relay/destinations', {
        body: { id, enabled },
        failMessage: t("That platform wasn't changed"),
      }),
    removeDestination: (id: string) =>
      relay.act('DELETE /api/relay/destinations/:id', {
        params: { id },
        failMessage: t("That platform wasn't removed"),
      }),
    startDestination: (id: string) =>
      relay.act('POST /api/relay/destinations/:id/start', {
        params: { id },
        failMessage: t("That platform didn't start"),
      }),
    stopDestination: (id: string) =>
      relay.act('POST /api/relay/destinations/:id/stop', {
        params: { id },
        failMessage: t("That platform didn't stop"),
      }),
  };
}
export type RelayState = ReturnType<typeof useRelay>;

interface Facts {
  isCloud: boolean;
  isSignedIn: boolean;
  isLinkKnown: boolean;
  hasSettings: boolean;
  fails: number;
}

function standingOf({ isCloud, isSignedIn, isLinkKnown, hasSettings, fails }: Facts) {
  if (!isCloud) return 'ready' as const;
  if (!isLinkKnown) return 'loading' as const;
  if (!isSignedIn) return 'signedOut' as const;
  if (hasSettings) return 'ready' as const;
  return fails > 0 ? ('unreachable' as const) : ('loading' as const);
}
