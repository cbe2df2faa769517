/*
 * Shows a warning while the relay state reports being offline, and nothing otherwise. The button
 * runs the reload that comes with that state, and the small text joins the age of the last answer,
 * a cloud note and the error.
 */
import { sentences } from '#shared/sentences.ts';
import './relay.css';
import { useState } from 'react';
import { Notice, NoticeButton } from '../../components/controls/index.ts';
import { t } from '../../i18n/index.ts';
import type { RelayState } from './state/useRelay.ts';
import { seenFrom, silentText } from './wording/seenFrom.ts';

/** Says when what the page shows is old: the relay hasn't answered for a while. */
export function OfflineBanner({ relay }: { relay: RelayState }) {
  const { isOffline, isCloud, connection, reload } = relay;
  const [isTrying, setTrying] = useState(false);
  if (!isOffline) return null;
  const { lastOkAt, error } = connection;
  async function retry() {
    // Keeps the button disabled while reload is pending, so a second press can't start another
    // one.
    setTrying(true);
    await reload();
    setTrying(false);
  }
  // An entry can be false or empty: on a PC the cloud note is false, and without lastOkAt the
  // first one says that nothing has loaded.
  const details = [
    lastOkAt ? seenFrom(lastOkAt) : t('Nothing has loaded yet.'),
    isCloud && t("If you're live, your stream keeps going to your platforms: only this page can't see it."),
    error && `(${error})`,
  ];
  return (
    <Notice
      tone="warning"
      stack
      className="relay-wide"
      action={
        <NoticeButton disabled={isTrying} onClick={retry}>
          {isTrying ? t('Trying…') : t('Retry now')}
        </NoticeButton>
      }
    >
      <b>
        {silentText(
          isCloud ? t("Can't reach Sendaro Cloud. Retrying…") : t('The relay is not answering. Retrying…'),
        )}
      </b>
      <span className="sd-hint">{sentences(details)}</span>
    </Notice>
  );
}
