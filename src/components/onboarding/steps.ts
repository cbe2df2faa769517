import { msg } from '#shared/msg.ts';
import type { Settings } from '#shared/settings/index.ts';
import { anyTtsAudienceEnabled } from '#shared/speechCatalog.ts';
import { t } from '../../i18n/index.ts';
import type { OnboardingRecord } from './record.ts';

export type CoreKey = 'connect' | 'overlay' | 'test';
export type OptionalKey = 'tts' | 'alerts' | 'songs' | 'preflight';

export interface CoreStep {
  key: CoreKey;
  label: string;
  done: boolean;
}

interface OptionalItem {
  key: OptionalKey;
  label: string;
  line: string;
  /** The page that it is set up on. Without one it is the pre-stream check, which runs. */
  tab?: string;
}
export interface OptionalStep extends OptionalItem {
  done: boolean;
  /** Put off, and not done since. */
  waved: boolean;
}

export const OPTIONAL_SETUP_ITEMS: readonly OptionalItem[] = [
  {
    key: 'tts',
    label: msg('Read chat out loud'),
    line: msg('Hear messages without looking away from the game.'),
    tab: 'ttsAudience',
  },
  {
    key: 'alerts',
    label: msg('Alerts for subs and gifts'),
    line: msg('An on-stream thank-you the moment someone supports you.'),
    tab: 'alertBox',
  },
  {
    key: 'songs',
    label: msg('Song requests'),
    line: msg('Let viewers queue music through your Spotify.'),
    tab: 'musicSetup',
  },
  {
    key: 'preflight',
    label: msg('Run a pre-stream check'),
    line: msg('Tests connections, overlays and sound before you go live.'),
  },
];

/** What the checklist judges by. */
export interface SetupFacts {
  settings: Settings;
  /** A platform is signed in, or a TikTok or Kick name is saved. */
  platformReady: boolean;
  /** The only saved names are ones that nobody has. */
  onlyTypoed: boolean;
  spotifyConnected: boolean;
  /** The streaming app's name, for the words of the overlay step. */
  appName: string;
}

export function coreSteps(record: OnboardingRecord | null, facts: SetupFacts): CoreStep[] {
  const { ingestSource, phoneApp } = facts.settings.relay;
  const phone = ingestSource === 'phone';
  const phoneReady = phoneApp === 'own' || (phoneApp === 'app' && Boolean(record?.phoneGuideOpened));
  return [
    {
      key: 'connect',
      label: t('Connect where you stream'),
      done: facts.platformReady && !facts.onlyTypoed,
    },
    {
      key: 'overlay',
      label: phone
        ? t('Go live from your phone')
        : t('Add the chat overlay to {app}', { app: facts.appName }),
      // An overlay from before says nothing of the phone, but nobody who is through begins anew.
      done: (phone && phoneReady) || Boolean(record?.overlaySeen && (!phone || record.tested)),
    },
    { key: 'test', label: t('See it work'), done: Boolean(record?.tested) },
  ];
}

export function optionalSteps(record: OnboardingRecord | null, facts: SetupFacts): OptionalStep[] {
  const done: Record<OptionalKey, boolean> = {
    tts: anyTtsAudienceEnabled(facts.settings),
    alerts: Boolean(record?.seen?.alerts),
    songs: facts.settings.music.enabled && facts.spotifyConnected,
    preflight: Boolean(record?.seen?.preflight),
  };
  // A phone's picture holds no overlay.
  const isPhone = facts.settings.relay.ingestSource === 'phone';
  return OPTIONAL_SETUP_ITEMS.filter(({ key }) => key !== 'alerts' || !isPhone).map(item => ({
    ...item,
    done: done[item.key],
    waved: !done[item.key] && Boolean(record?.waved?.[item.key]),
  }));
}

/** One line for the usage reports: how far a setup gets, and no name of anybody. */
export function usageLine(
  record: OnboardingRecord,
  core: readonly CoreStep[],
  optional: readonly OptionalStep[],
  { relay }: Settings,
) {
  const phone = relay.ingestSource === 'phone' ? relay.phoneApp || 1 : 0;
  return [
    ...core.map(({ key, done }) => `${key}:${done ? 'done' : 'todo'}`),
    ...optional.map(({ key, done, waved }) => `${key}:${done ? 'done' : waved ? 'waved' : 'todo'}`),
    `new:${record.existing ? 0 : 1}`,
    `skipped:${record.skipped ? 1 : 0}`,
    `phone:${phone}`,
  ].join(' ');
}
