import { sanitize } from '#shared/relay/destinations.ts';
import { MAX_SCHEDULES, sanitizeSchedule } from '#shared/relay/schedules.ts';
import type { SettingsTree } from '#shared/settings/index.ts';
import {
  group,
  isObject,
  isText,
  type Kept,
  list,
  own,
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

export const sanitizeRelayVideos = (saved: unknown): Kept<typeof video>[] =>
  list(Number.POSITIVE_INFINITY, video)(saved).slice(0, 50);

const plan = group({
  ids: list(50, value => (isText(value) ? value : undefined)),
  loop: truthy,
  startAt: toNumber,
  tagTitle: truthy,
});

export const sanitizeRelayVideoPlan = (saved: unknown): Relay['videoPlan'] =>
  toNumber(own(saved, 'startAt')) ? plan(saved) : null;

const ADDRESS = /^https?:\/\/[^\s/?#@\\]+$/;
const TOKEN = /^[A-Za-z0-9_-]{20,200}$/;

export function sanitizeRelayCloud(saved: unknown): Relay['cloud'] {
  const [url, token, email] = ['url', 'token', 'email'].map(name => text(1000)(own(saved, name)));
  if (!ADDRESS.test(url!)) return null;
  return { url: url!, email: email!.slice(0, 200), token: TOKEN.test(token!) ? token! : '' };
}

export const sanitizeRelaySchedules = (saved: unknown): Relay['videoSchedules'] =>
  list(
    Number.POSITIVE_INFINITY,
    value => sanitizeSchedule(value) ?? undefined,
  )(saved).slice(0, MAX_SCHEDULES);

export const sanitizeDestinations = (saved: unknown) => sanitize(saved, 20);

const recordOrNull = <T>(value: T) => (isObject(value) ? value : null);

/** The slice as a file holds it; what else the file has there is dropped. */
export const loadRelay = (saved: unknown): Relay => ({
  destinations: sanitizeDestinations(own(saved, 'destinations')),
  obsBackup: recordOrNull(own(saved, 'obsBackup')),
  brb: isText(own(own(saved, 'brb'), 'file')) ? (own(saved, 'brb') as Relay['brb']) : null,
  videos: sanitizeRelayVideos(own(saved, 'videos')),
  videoSchedules: sanitizeRelaySchedules(own(saved, 'videoSchedules')),
  videoPlan: sanitizeRelayVideoPlan(own(saved, 'videoPlan')),
  cloud: sanitizeRelayCloud(own(saved, 'cloud')),
});
