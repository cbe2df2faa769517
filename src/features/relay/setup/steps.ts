/*
 * Words the guide's three steps for the current source, names that source for a button, and finds
 * the first step still open. The names depend on the ingest fields of the status, while the open
 * step depends on the platforms and on whether the app is connected.
 */
import type { FullRelayStatus } from '#shared/contract/relay.ts';
import { streamAppById } from '#shared/streamApps/index.ts';
import { t } from '../../../i18n/index.ts';
import type { StepEntry, StepNumber } from './frame/index.ts';
import { isAppConnected } from './knownSource.ts';
import { placesOf } from './pieces/index.ts';
import { ingestWording } from './sourceNames.ts';

type Ingest = Pick<FullRelayStatus, 'ingestSource' | 'ingestApp'>;

/** The three steps of every guide. */
export function stepTable(status: Ingest | null): readonly StepEntry[] {
  // Without a status, the wording is that of an ingest with neither source nor app.
  const { kind, who } = ingestWording(status ?? {});
  return [
    { n: 1, title: t('Platforms'), long: t('Add your platforms') },
    kind === 'phone'
      ? {
          n: 2,
          title: t('Connect your phone'),
          long: t('Connect your phone: app setup and settings check'),
        }
      : {
          n: 2,
          title: t('Connect {who}', { who }),
          long: t('Connect {who}: server, key and settings check', { who }),
        },
    { n: 3, title: t('Go live'), long: t('Go live on your platforms') },
  ];
}

/** What the streamer streams with, as a button names it. */
export function sourceName(status: Ingest | null): string {
  if (status?.ingestSource === 'phone') return t('A phone');
  const { id, name, short } = streamAppById(status?.ingestApp);
  return id === 'obs' ? name : id === 'other' ? t('Another app') : t(short);
}

/** What is still to do, first things first. */
export function firstOpenStep(status: FullRelayStatus): StepNumber {
  // Platforms come first even when the app is already connected: with no places and a connected
  // app, the answer is 1, not 3.
  if (placesOf(status).length === 0) return 1;
  return isAppConnected(status) ? 3 : 2;
}
