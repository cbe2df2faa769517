/*
 * Picks what to show in place of the cloud's pages from the relay's standing: nothing when it is
 * ready, a sign-in, a notice with a retry button, or a line that says it is connecting. It keeps
 * no state of its own except whether a retry is under way, so the view changes as the relay does.
 */
import { type ReactNode, useState } from 'react';
import { SectionCard } from '../../../components/controls/index.ts';
import { LogoMark } from '../../../components/motion/index.ts';
import { Sample } from '../../../components/page/index.ts';
import { fillSlot } from '../../../components/widgets/index.ts';
import { t } from '../../../i18n/index.ts';
import { CloudSignInCard } from '../../account/index.ts';
import type { RelayState } from '../state/useRelay.ts';

function Unreachable({ relay }: { relay: RelayState }) {
  const [isTrying, setTrying] = useState(false);
  async function retry() {
    setTrying(true);
    // The button stays disabled until the reload has answered, so presses can't pile up. The
    // outcome isn't read here: it arrives through the relay, and a success takes this card away.
    await relay.reload();
    setTrying(false);
  }
  return (
    <SectionCard title={t('Sendaro Cloud')}>
      <p role="alert">
        <b>{t("This PC can't reach Sendaro Cloud right now")}</b>
      </p>
      <p className="sd-hint">
        {t(
          "If you're live, this page doesn't change that: OBS sends your stream to the cloud by itself. Check this PC's internet connection. Trying again every 10 seconds.",
        )}
      </p>
      <p className="sd-hint">
        {fillSlot(t('Need to stream right now without the cloud? Pick {x} above.'), <b>{t('This PC')}</b>)}{' '}
        {relay.connection.error && `(${relay.connection.error})`}
      </p>
      <button type="button" className="ui-btn-secondary" disabled={isTrying} onClick={retry}>
        {isTrying ? t('Trying…') : t('Try again now')}
      </button>
    </SectionCard>
  );
}

interface CloudBlockerProps {
  relay: RelayState;
  /** What the streamer wanted to do, for the words of the sign-in. */
  page?: string;
  hint?: string;
  /** How the page will look, for whoever isn't signed in. */
  sample?: ReactNode;
}

/** What stands between the streamer and the relay in the cloud; nothing once its pages can be shown. */
export function CloudBlocker({ relay, page, hint, sample }: CloudBlockerProps) {
  const { stands, link } = relay;
  // Null lets a parent place this beside its own content without checking the standing first.
  if (stands === 'ready') return null;
  // The sign-in card needs the link. Signed out but without one, the code falls through to the
  // connecting line at the end, as does any standing that isn't named here.
  if (stands === 'signedOut' && link) {
    return (
      <>
        <CloudSignInCard link={link} page={page} hint={hint} />
        {sample && <Sample>{sample}</Sample>}
      </>
    );
  }
  if (stands === 'unreachable') return <Unreachable relay={relay} />;
  return (
    <p className="sd-hint relay-busy" role="status">
      <LogoMark size={14} />
      {t('Connecting to Sendaro Cloud…')}
    </p>
  );
}
