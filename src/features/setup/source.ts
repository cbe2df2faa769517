/*
 * Turns the relay setting into the streamer's source: one of three values for choosing, and short
 * wordings for display. The wordings share sourceName, and each caller brings its own words for a
 * phone and an unnamed app.
 */
import type { Settings } from '#shared/settings/index.ts';
import { streamAppById } from '#shared/streamApps/index.ts';
import { t } from '../../i18n/index.ts';

export type StreamSource = 'obs' | 'app' | 'phone';
type RelaySettings = Settings['relay'];

/** What the streamer streams with, as the setup asks for it. */
export function streamSourceOf({ ingestSource, ingestApp }: RelaySettings): StreamSource {
  // Has to come first, because `ingestApp` may still hold the app from before the phone was
  // picked.
  if (ingestSource === 'phone') return 'phone';
  return streamAppById(ingestApp).id === 'obs' ? 'obs' : 'app';
}

function sourceName(relay: RelaySettings, names: { phone: string; other: string }) {
  if (relay.ingestSource === 'phone') return names.phone;
  const { id, name } = streamAppById(relay.ingestApp);
  return id === 'other' ? names.other : name;
}

/** "This PC (free), OBS Studio" */
export function setupSummaryText(relay: RelaySettings): string {
  // With the relay off, where it runs says nothing, so only the source is named: "OBS Studio"
  // without "This PC (free)".
  if (!relay.enabled) return sourceName(relay, { phone: t('A phone'), other: t('Another app') });
  const from = relay.where === 'pc' ? t('This PC (free)') : t('Sendaro Cloud');
  return relay.ingestSource === 'phone'
    ? t('{from}, from a phone', { from })
    : t('{from}, {app}', { from, app: sourceName(relay, { phone: '', other: t('another app') }) });
}

/** As the steps name it. */
export const streamingWith = (relay: RelaySettings) =>
  sourceName(relay, { phone: t('your phone'), other: t('another app') });
