import { platformLabel } from './platforms/list.ts';
import type { PlatformEvent } from './records.ts';
import { own, toText } from './settings/rules.ts';

/** Services beside Ko-fi whose tips become the app's own tip events, in the order in which pages list them. */
export const TIP_SERVICES = {
  /** The app dials out to these. The last one calls a webhook of the app. */
  streamlabs: { name: 'Streamlabs', dialsOut: true },
  streamelements: { name: 'StreamElements', dialsOut: true },
  tipeee: { name: 'TipeeeStream', dialsOut: true },
  fourthwall: { name: 'Fourthwall', dialsOut: false },
} as const;

export type TipService = keyof typeof TIP_SERVICES;
type Which<DialsOut extends boolean> = {
  [Id in TipService]: (typeof TIP_SERVICES)[Id]['dialsOut'] extends DialsOut ? Id : never;
}[TipService];
export type LiveTipService = Which<true>;
export type WebhookTipService = Which<false>;

export const TIP_SERVICE_IDS = Object.keys(TIP_SERVICES) as TipService[];
export const isTipService = (id: unknown): id is TipService => TIP_SERVICE_IDS.some(one => one === id);
export const dialsOut = (service: TipService): service is LiveTipService => TIP_SERVICES[service].dialsOut;

/** Where it came from, in its own name. */
export function eventSourceLabel({ provider, platform }: PlatformEvent) {
  const service = own(TIP_SERVICES, toText(provider)) as { name: string } | undefined;
  return service?.name ?? platformLabel(platform);
}
