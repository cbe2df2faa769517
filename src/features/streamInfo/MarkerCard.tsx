/*
 * Asks the server to set a marker in the running stream and tells how that went. One press moves
 * the message from waiting to success or to a readable error. Below the button, a note names the
 * matching actions for use from chat commands or a Stream Deck.
 */
import { useState } from 'react';
import { plainStepError } from '#shared/plainError/index.ts';
import { SectionCard, type Told, ToldLine } from '../../components/controls/index.ts';
import { fillSlots } from '../../components/widgets/index.ts';
import { t } from '../../i18n/index.ts';
import { useLive } from '../../live/index.tsx';
import { apiRequest } from '../../services/api.ts';
import { ConnectTwitch } from './ConnectTwitch.tsx';

/** Marks a moment of the stream for its highlights. */
export function MarkerCard() {
  // Selects just the connected flag; without a sign-in the button is disabled.
  const hasTwitch = useLive('twitchAuth', ({ connected }) => connected);
  // Null until the first press. Any message takes the place of the sign-in hint, which shows only
  // while there is none.
  const [told, setTold] = useState<Told | null>(null);

  async function create() {
    // The waiting text is set as ok so that it doesn't look like a failure; either outcome below
    // replaces it.
    setTold({ ok: true, text: t('Creating…') });
    try {
      // The reply is not read: getting past this line is what counts as success, and a rejection
      // goes to the catch.
      await apiRequest('POST /api/stream-info/marker', { body: { description: 'Marked from Sendaro' } });
      setTold({ ok: true, text: t("Marker added. Find it in your past broadcast's highlights editor.") });
    } catch (error) {
      setTold({ ok: false, text: plainStepError((error as Error).message) });
    }
  }

  return (
    <SectionCard
      title={t('Stream marker')}
      hint={t('Drops a Twitch highlight marker at the current stream position (live only).')}
    >
      <div className="sd-line">
        <button type="button" className="ui-btn-secondary" disabled={!hasTwitch} onClick={create}>
          {t('Create marker')}
        </button>
        {told ? <ToldLine told={told} /> : !hasTwitch && <ConnectTwitch />}
      </div>
      <p className="sd-hint">
        {fillSlots(
          t(
            'Also an action ({x}): put it on a chat command like !marker or a Stream Deck button. Title and category have actions too ({y}, {z}), for mod commands like !settitle and !setgame.',
          ),
          {
            x: <b>{t('Twitch: Create stream marker')}</b>,
            y: <b>{t('Set stream title')}</b>,
            z: <b>{t('Set category')}</b>,
          },
        )}
      </p>
    </SectionCard>
  );
}
