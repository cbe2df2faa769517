import { useEffect } from 'react';
import type { CloudStatus } from '#shared/contract/cloud.ts';
import { APP_BASE } from '../../services/address.ts';
import { apiRequest } from '../../services/api.ts';
import { setSiteApiBase } from '../../services/siteApi.ts';
import { forget, keep, recall } from '../../services/stored.ts';
import { createAnswer, type KeptAnswer, useKeptAnswer } from '../../services/useAnswer.ts';

const UNKNOWN: CloudStatus = { signedIn: false, url: '', email: '', defaultUrl: '' };

/** Several parts of the window appear together, and want to know the same. */
const FRESH_MS = 10_000;
let askedAt = Number.NEGATIVE_INFINITY;

/** The app's sign-in to the streamer's Sendaro account: one answer for the whole window. */
const link: KeptAnswer<CloudStatus> = createAnswer(() => {
  askedAt = Date.now();
  return readCloudLink();
});

/** As the app has it at this moment. */
export const readCloudLink = () =>
  apiRequest('GET /api/relay/cloud').then(
    ({ cloud }) => cloud,
    () => link.now().value ?? UNKNOWN,
  );

export const askCloudLink = link.ask;
/** For one that came with a sign-in. */
export const takeCloudLink = link.set;

const SENDS = 'sendaro.cloudSends';

/** Whether the streamer's platforms go live through the account. Only the service tells, and only who is signed in. */
export function noteCloudSends(sends: boolean) {
  if (sends) keep(SENDS, '1');
  else forget(SENDS);
}
export const didCloudSend = () => recall(SENDS) !== null;

/** By the streamer's own wish, unlike a sign-in that runs out: nothing is missing then. */
export async function signOutOfCloud() {
  const { cloud } = await apiRequest('POST /api/relay/cloud/signout');
  noteCloudSends(false);
  takeCloudLink(cloud);
}

/** Null until the first answer. */
export function useCloudLink() {
  const { value, ask } = useKeptAnswer(link);
  // It may have been signed in or out elsewhere since somebody last looked.
  useEffect(() => {
    if (Date.now() - askedAt > FRESH_MS) void ask();
  }, [ask]);
  return { link: value, ask };
}

/**
 * Lets pages ask the service through the app, and opens its website where the account is. Called before anything is
 * drawn: a part that asks at once would ask the app's own server.
 */
export function reachService() {
  const point = () =>
    setSiteApiBase(`${APP_BASE}/api/cloud-account`, {
      site: link.now().value?.url ?? '',
      onSignedOut: () => void askCloudLink(),
    });
  point();
  link.subscribe(point);
}
