/*
 * Turns the stored source and app into the translated words that the guide puts into its
 * sentences, with a phone decided before the app is looked up.
 */
import { type Ingest, streamAppById } from '#shared/streamApps/index.ts';
import { t } from '../../../i18n/index.ts';

/** The names that the guide's sentences take. */
export function ingestWording({ ingestSource, ingestApp }: Ingest) {
  if (ingestSource === 'phone') {
    return { kind: 'phone' as const, who: t('your phone'), app: t('your app'), start: '' };
  }
  const { id, short, start } = streamAppById(ingestApp);
  const kind = id === 'obs' ? ('obs' as const) : ('app' as const);
  return { kind, who: t(short), app: t(short), start: t(start) };
}
