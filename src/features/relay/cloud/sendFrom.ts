import type { Where } from '#shared/contract/relay.ts';
import { askConfirm } from '../../../components/layers/index.ts';
import { formatList } from '../../../i18n/formatList.ts';
import { t } from '../../../i18n/index.ts';
import { apiRequest, saveSettings } from '../../../services/api.ts';
import { listPlaces, placesOf } from '../setup/pieces/places.ts';
import type { RelayState } from '../state/useRelay.ts';
import { scheduledVideos } from '../video/Schedules.tsx';

const save = (fields: { where?: Where; ingestSource?: string }) =>
  saveSettings('PATCH /api/settings', {
    body: { edits: Object.entries(fields).map(([name, to]) => ({ at: ['relay', name], to })) },
  });

/** Answers once it is saved: the app's server sends every request to the relay that is saved. */
export async function sendFrom(where: Where) {
  // No phone sends its picture to this PC.
  if (where === 'pc') return save({ where, ingestSource: 'obs' });
  const saved = await save({ where });
  // The cloud still goes by the phone that it had before, and so do the pages here.
  const answer = saved.ok ? await apiRequest('GET /api/relay/status').catch(() => null) : null;
  return answer?.status.ingestSource === 'phone' ? save({ ingestSource: 'phone' }) : saved;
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
