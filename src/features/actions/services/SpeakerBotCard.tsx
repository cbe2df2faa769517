/*
 * Shows whether Speaker.bot answers and, while it doesn't, a notice with the reason and a button
 * to the tab where it is set up. It only reads the `link` handed to it.
 */
import { ConnectionStatePill, Notice, NoticeButton } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { openTab } from '../../../services/pageEvents.ts';

/** It belongs to reading aloud; here is only whether it answers. */
export function SpeakerBotCard({ link }: { link: { state: string; error: string | null } | null }) {
  // A null `link` counts as not connected, as does any state but 'connected'. The notice then
  // prefers the link's own error and falls back to the hint.
  const isConnected = link?.state === 'connected';
  return (
    <>
      <header className="sd-line">
        <h2 className="ui-section-title" translate="no">
          Speaker.bot
        </h2>
        <ConnectionStatePill
          state={isConnected ? 'connected' : 'idle'}
          label={isConnected ? t('Connected') : t('Not connected')}
        />
      </header>
      {!isConnected && (
        <Notice
          action={<NoticeButton onClick={() => openTab('ttsEngine')}>{t('Open TTS, Engine')}</NoticeButton>}
        >
          {link?.error || t('Set it up under TTS, Engine.')}
        </Notice>
      )}
    </>
  );
}
