import { msg } from '#shared/msg.ts';
import { StreamDeckCard } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';

const SWITCHES: readonly [label: string, path: string][] = [
  [msg('Song requests: turn on or off'), 'toggle'],
  [msg('Song requests: turn on'), 'on'],
  [msg('Song requests: turn off'), 'off'],
  [msg('Song requests: read the state'), 'state'],
];

/** Switches song requests from a key. */
export default function DeckTab() {
  return (
    <StreamDeckCard addresses={SWITCHES.map(([label, path]) => [t(label), `/api/music/requests/${path}`])}>
      <p className="sd-hint">
        {t('Each answers JSON with "enabled" and "requestSource", for the title or icon of the key.')}
      </p>
    </StreamDeckCard>
  );
}
