import { publicView, sanitize } from '#shared/relay/destinations.ts';
import { MAX_SCHEDULES, sanitizeSchedule } from '#shared/relay/videoStartTimes.ts';
import type { SettingsTree } from '#shared/settings/index.ts';
import {
  group,
  isObject,
  isText,
  type Kept,
  list,
  own,
  plainId,
  type Rule,
  record,
  text,
  toNumber,
  truthy,
} from '#shared/settings/rules.ts';

type Relay = SettingsTree['relay'];

/** Finite and not below 0, else 0. */
const amount: Rule<number> = value => {
  const number = toNumber(value);
  return Number.isFinite(number) && number > 0 ? number : 0;
};

const format = group({
  width: amount,
  height: amount,
  fps: amount,
  sampleRate: amount,
  channelCount: amount,
});

const video = record(
  {
    id: text(40),
    name: value => text(120)(value) || 'Video',
    source: text(Number.POSITIVE_INFINITY),
    file: text(Number.POSITIVE_INFINITY),
    seconds: amount,
    made: value => (isObject(value) ? format(value) : null),
    converted: truthy,
    bytes: amount,
    at: amount,
    trimIn: amount,
    trimOut: amount,
    audio: truthy,
    imported: truthy,
  },
  ({ id }) => id !== '',
);

const sanitizeRelayVideos = (saved: unknown): Kept<typeof video>[] =>
  (list(Number.POSITIVE_INFINITY, video)(saved) ?? []).slice(0, 50);

const plan = group({
  ids: list(50, value => (isText(value) ? value : undefined)),
  loop: truthy,
  startAt: toNumber,
  tagTitle: truthy,
});

const sanitizeRelayVideoPlan = (saved: unknown): Relay['videoPlan'] =>
  toNumber(own(saved, 'startAt')) ? plan(saved) : null;

const ADDRESS = /^https?:\/\/[^\s/?#@\\]+$/;
const TOKEN = /^[A-Za-z0-9_-]{20,200}$/;

function sanitizeRelayCloud(saved: unknown): Relay['cloud'] {
  const [url, token, email] = ['url', 'token', 'email'].map(name => text(1000)(own(saved, name)));
  if (!ADDRESS.test(url!)) return null;
  return {
    url: url!,
    email: email!.slice(0, 200),
    token: TOKEN.test(token!) ? token! : '',
    account: plainId(own(saved, 'account')),
  };
}

const sanitizeRelaySchedules = (saved: unknown): Relay['videoSchedules'] =>
  (list(Number.POSITIVE_INFINITY, value => sanitizeSchedule(value) ?? undefined)(saved) ?? []).slice(
    0,
    MAX_SCHEDULES,
  );

const recordOrNull = <T>(value: T): T | null => (isObject(value) ? value : null);

/** The slice as a file holds it; what else the file has there is dropped. */
export const loadRelay = (saved: unknown): Relay => ({
  destinations: sanitize(own(saved, 'destinations')),
  startsWithPlatform: own(saved, 'startsWithPlatform') === true,
  obsBackup: recordOrNull(own(saved, 'obsBackup') as Relay['obsBackup']),
  brb: isText(own(own(saved, 'brb'), 'file')) ? (own(saved, 'brb') as Relay['brb']) : null,
  videos: sanitizeRelayVideos(own(saved, 'videos')),
  videoSchedules: sanitizeRelaySchedules(own(saved, 'videoSchedules')),
  videoPlan: sanitizeRelayVideoPlan(own(saved, 'videoPlan')),
  cloud: sanitizeRelayCloud(own(saved, 'cloud')),
});

interface Deps {
  relay: () => Relay;
  persist: () => void;
  /** A new sign-in or sign-out replaces one that couldn't be opened. */
  forget: (path: string) => void;
}

export function createRelayOperations({ relay, persist, forget }: Deps) {
  function set<K extends keyof Relay>(name: K, value: Relay[K]): Relay[K] {
    relay()[name] = value;
    persist();
    return value;
  }

  return {
    setRelayDestinations: (list: unknown) => set('destinations', sanitize(list)),
    setRelayStartsWithPlatform(on: boolean) {
      if (on !== relay().startsWithPlatform) set('startsWithPlatform', on);
    },
    setRelayObsBackup(backup: Relay['obsBackup']) {
      forget('.relay.obsBackup');
      set('obsBackup', recordOrNull(backup));
    },
    setRelayBrb(brb: Relay['brb']) {
      set('brb', recordOrNull(brb));
    },
    setRelayVideos: (list: unknown) => set('videos', sanitizeRelayVideos(list)),
    setRelayVideoPlan(plan: unknown) {
      set('videoPlan', sanitizeRelayVideoPlan(plan));
    },
    setRelayVideoSchedules: (list: unknown) => set('videoSchedules', sanitizeRelaySchedules(list)),
    setRelayCloud(link: unknown) {
      forget('.relay.cloud');
      return set('cloud', sanitizeRelayCloud(link));
    },
    getRelayDestinationsPublic: () => publicView(relay().destinations),
  };
}
