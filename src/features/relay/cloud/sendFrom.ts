import type { Where } from '#shared/contract/relay.ts';
import { askConfirm } from '../../../components/layers/index.ts';
import { formatList } from '../../../i18n/formatList.ts';
import { t } from '../../../i18n/index.ts';
import { saveSettings } from '../../../services/api.ts';
import { listPlaces, placesOf } from '../setup/pieces/places.ts';
import type { RelayState } from '../state/useRelay.ts';
import { scheduledVideos } from '../video/Schedules.tsx';

/** Answers once it is saved: the app's server sends every request to the relay that is saved. */
export function sendFrom(where: Where) {
  const edits = [{ at: ['relay', 'where'], to: where as string }];
  // No phone sends its picture to this PC.
  if (where === 'pc') edits.push({ at: ['relay', 'ingestSource'], to: 'obs' });
  return saveSettings('PATCH /api/settings', { body: { edits } });
}

/** What the other side doesn't have, in sentences; "" for nothing. Sendaro Cloud starts its own videos all the same. */
function leftBehind({ isCloud, status }: RelayState) {
  const platforms = listPlaces(placesOf(status));
  const { schedules = [], library = [] } = (!isCloud && status?.video) || {};
  const videos = formatList(schedules.map(schedule => scheduledVideos(schedule, library)));
  return [
    platforms &&
      (isCloud
        ? t(
            'This PC has its own list of platforms. These stay in Sendaro Cloud until you switch back: {platforms}.',
            { platforms },
          )
        : t(
            'Sendaro Cloud has its own list of platforms. These stay on this PC until you switch back: {platforms}.',
            { platforms },
          )),
    videos &&
      t("These scheduled videos can't start while Sendaro Cloud sends your stream: {videos}.", { videos }),
  ]
    .filter(Boolean)
    .join('\n\n');
}

/** Asks first where something would be left behind. */
export async function switchTo(next: Where, relay: RelayState) {
  const body = leftBehind(relay);
  const title = next === 'cloud' ? t('Send from Sendaro Cloud?') : t('Send from this PC?');
  if (!body || (await askConfirm({ title, body, confirmLabel: t('Switch') }))) await sendFrom(next);
}
