/*
 * Finds, pairs, tests and unpairs a Hue bridge through the app's API. The bridge's status comes
 * from `useHue`, is handed to the card as a prop and decides which half of it is shown: the
 * address field or the paired bridge. Pairing and unpairing ask for the status again afterwards,
 * and that answer switches the halves. One message line is shared by all four operations, so each
 * overwrites what the one before has left.
 */
import { useState } from 'react';
import { MutedText } from '../../../components/controls/index.ts';
import { t, tp } from '../../../i18n/index.ts';
import { usePanel } from '../../../live/panel.ts';
import { apiPostWithToast, apiRequest } from '../../../services/api.ts';
import { Private } from '../../streamerMode/index.ts';

/** Whether there is a bridge. */
export function useHue() {
  // The status is missing until the first answer, and the card shows its "checking" line for that
  // time.
  const { value, ask } = usePanel(() => apiRequest('GET /api/hue/status'), {});
  return { status: value, ask };
}

/**
 * Three outcomes: none asks for the address by hand, one and several ask for the link button in
 * singular or plural.
 */
function foundText(count: number) {
  if (count === 0) {
    return t('No bridge found. Enter its IP address (shown in the Hue app under Settings, My Hue system).');
  }
  return tp(
    count,
    'Found a bridge. Press its link button, then Pair.',
    'Found {count} bridges. Press the link button on yours, then Pair.',
  );
}

/** Pairs the bridge, which then lets actions drive the lights. */
export function HueCard({ hue: { status, ask } }: { hue: ReturnType<typeof useHue> }) {
  // Null means the field is untouched, which is different from having been emptied.
  const [typed, setTyped] = useState<string | null>(null);
  const [message, setMessage] = useState('');
  const [isBusy, setBusy] = useState(false);
  // `??` passes over null but keeps an empty string, so a cleared field stays clear instead of
  // springing back to the known address.
  const address = typed ?? status?.bridgeIp ?? '';

  async function find() {
    setMessage(t('Searching your network…'));
    const found = await apiPostWithToast('GET /api/hue/discover', {
      failMessage: t('Could not search for a Hue bridge'),
    });
    // The failure has been told in a toast, so only the "searching" line has to go.
    if (!found) return setMessage('');
    // With several bridges the first is filled in and can be overwritten. With none, whatever was
    // typed stays.
    if (found.bridges[0]) setTyped(found.bridges[0]);
    setMessage(foundText(found.bridges.length));
  }
  async function pair() {
    // Keeps the Pair button disabled until the answer is there, so one press sends one request.
    setBusy(true);
    setMessage(t('Pairing…'));
    const paired = await apiPostWithToast('POST /api/hue/pair', {
      body: { bridgeIp: address.trim() },
      failMessage: t('Pairing did not work'),
    });
    // On failure the toast speaks and the line is emptied.
    setMessage(paired ? t('Paired.') : '');
    setBusy(false);
    // Asked after a failure too, so the card follows the status the API reports and not the
    // outcome of this call.
    ask();
  }
  async function unpair() {
    await apiPostWithToast('POST /api/hue/unpair', { failMessage: t('Could not unpair the bridge') });
    // Cleared whether or not unpairing worked, since an older "Paired." would no longer fit.
    setMessage('');
    ask();
  }
  async function flash() {
    const sent = await apiPostWithToast('POST /api/hue/test', {
      body: { lightId: 'all', color: '#8b5cf6' },
      failMessage: t('The lights did not respond'),
    });
    // After a failure the line keeps its former text and the toast alone tells of it.
    if (sent) setMessage(t('Sent a violet flash to every light.'));
  }

  return (
    <>
      <h2 className="ui-section-title">{t('Hue lights')}</h2>
      <MutedText>
        {t(
          'Drive your lights from actions with the Hue: Set light step: flash on a raid, tint on a redeem. Talks to the bridge on your network; no Hue account needed.',
        )}
      </MutedText>
      {!status && <MutedText>{t('Checking for a paired Hue bridge…')}</MutedText>}
      {status?.paired && (
        <div className="sd-line">
          <span>{t('Bridge')}</span>
          <code>
            <Private detail="all" value={status.bridgeIp} />
          </code>
          <button type="button" className="ui-btn-secondary" onClick={flash}>
            {t('Test flash')}
          </button>
          <button type="button" className="ui-btn-ghost" onClick={unpair}>
            {t('Unpair')}
          </button>
        </div>
      )}
      {status && !status.paired && (
        <div className="sd-line">
          <input
            className="ui-input action-grow"
            aria-label={t('Hue bridge IP address')}
            placeholder={t('Bridge IP, for example 192.168.1.5')}
            value={address}
            onChange={({ target }) => setTyped(target.value)}
          />
          <button
            type="button"
            className="ui-btn-secondary"
            title={t('Search the local network for a Hue bridge')}
            onClick={find}
          >
            {t('Find')}
          </button>
          <button
            type="button"
            className="ui-btn"
            title={t('Press the link button on the bridge first')}
            disabled={isBusy || !address.trim()}
            onClick={pair}
          >
            {t('Pair')}
          </button>
        </div>
      )}
      <p className="action-message" role="status">
        {message}
      </p>
    </>
  );
}
