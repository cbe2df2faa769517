import { verbatim } from '#shared/msg.ts';
import type { PlatformEvent } from '#shared/records.ts';

export const SAMPLE_USER = verbatim('CheerfulOtter');
export const SAMPLE_WORDS = verbatim('Love the stream!');

/** Until the page beside the preview has said which alert is chosen there. */
export const SAMPLE_EVENT: PlatformEvent = {
  kind: 'event',
  type: 'superchat',
  eventClass: 'superchat',
  platform: 'youtube',
  user: SAMPLE_USER,
  value: '$10.00',
  text: SAMPLE_WORDS,
};

const openChannel = () => new BroadcastChannel('sendaro.alertSample');

/** Has the preview draw an alert while none plays. Answers what ends it. */
export function offerSample(sampleNow: () => PlatformEvent) {
  const channel = openChannel();
  // A preview that has just loaded asks for it.
  channel.onmessage = ({ data }) => data === null && channel.postMessage(sampleNow());
  return { tell: () => channel.postMessage(sampleNow()), stop: () => channel.close() };
}

/** The alert that is chosen beside the preview, now and after each change. Answers what ends it. */
export function followSample(onSample: (event: PlatformEvent) => void) {
  const channel = openChannel();
  channel.onmessage = ({ data }) => data !== null && onSample(data);
  channel.postMessage(null);
  return () => channel.close();
}
