import { isObject } from '#shared/settings/rules.ts';
import { keepJson, recallJson } from '../../services/stored.ts';

const STORED = 'sendaro.onboarding';

/** What the setup checklist remembers, in this browser only. */
export interface OnboardingRecord {
  v: 1;
  /** Had a platform when the checklist first ran: counts as set up. */
  existing: boolean;
  /** When it was made, or begun again. */
  at: number;
  /** A chat overlay was loaded. */
  overlaySeen?: boolean;
  /** The streamer saw a test work. */
  tested?: boolean;
  /** Optional steps that were put off. */
  waved?: Record<string, boolean>;
  /** Learnt by itself: an alert overlay was loaded, a pre-stream check ran. */
  seen?: Record<string, boolean>;
  skipped?: boolean;
  /** The streamer did something with the checklist. */
  touched?: boolean;
  /** The streamer said what sends the stream. */
  sourceChosen?: boolean;
  phoneGuideOpened?: boolean;
  /** The last report of its progress, and when. */
  sent?: string;
  sentAt?: number;
}

export function readOnboarding() {
  const kept = recallJson(STORED);
  return isObject(kept) ? (kept as unknown as OnboardingRecord) : null;
}
export const saveOnboarding = (record: OnboardingRecord) => keepJson(STORED, record);

/** For whom overlays still need an explanation. */
export function isNewUserWithoutOverlay(record = readOnboarding()) {
  return record !== null && record.existing === false && !record.overlaySeen;
}

/** Who means to have alerts, and has no page open yet that shows them on stream. */
export function isNewUserWithoutAlerts(record = readOnboarding()) {
  return record?.existing === false && !record.seen?.alerts && !record.waved?.alerts;
}
