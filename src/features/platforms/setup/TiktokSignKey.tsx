import { type FocusEvent, useState } from 'react';
import { verbatim } from '#shared/msg.ts';
import { ConfirmButton, SecretInput, StatusPill } from '../../../components/controls/index.ts';
import { useLayer } from '../../../components/layers/stack.ts';
import { ExternalLink, fillSlot } from '../../../components/widgets/index.ts';
import { t } from '../../../i18n/index.ts';
import { EULERSTREAM_PAGE } from '../outsidePages.ts';

interface TiktokSignKeyProps {
  /** Enough of the saved key to tell which one it is; empty for none. */
  value: string;
  /** The empty text removes it. */
  onSave: (key: string) => void;
}

interface KeyBoxProps {
  isReplacing: boolean;
  onSave: (key: string) => void;
  onDone: () => void;
}

/** Enter and leaving the box save what is typed; Escape and Cancel don't. */
function KeyBox({ isReplacing, onSave, onDone }: KeyBoxProps) {
  const [typed, setTyped] = useState('');
  function close() {
    setTyped('');
    onDone();
  }
  function commit() {
    const key = typed.trim();
    close();
    if (key) onSave(key);
  }
  function onBlur({ currentTarget, relatedTarget }: FocusEvent) {
    // The streamer may only be fetching the key from another window.
    if (document.hasFocus() && !currentTarget.contains(relatedTarget)) commit();
  }
  useLayer(isReplacing || typed !== '', { parts: () => [], onEscape: close, isTip: true });

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the box and its button are left together.
    <div
      className="platforms-inline"
      onBlur={onBlur}
      onKeyDown={({ key, target, nativeEvent }) => {
        if (key === 'Enter' && target instanceof HTMLInputElement && !nativeEvent.isComposing) commit();
      }}
    >
      <SecretInput
        saved={false}
        value={typed}
        onChange={setTyped}
        autoFocus={isReplacing}
        ariaLabel={t('EulerStream sign key')}
        placeholder={verbatim('euler_…')}
      />
      {isReplacing && (
        <button
          type="button"
          className="ui-btn-ghost"
          // In Safari a button takes no focus, and the box would be left, which saves.
          onMouseDown={event => event.preventDefault()}
          onClick={close}
        >
          {t('Cancel')}
        </button>
      )}
    </div>
  );
}

/** The streamer's own key at the service that lets programs into TikTok's chat. */
export function TiktokSignKey({ value, onSave }: TiktokSignKeyProps) {
  const [isReplacing, setReplacing] = useState(false);
  const isSaved = value.trim() !== '';

  if (isSaved && !isReplacing) {
    return (
      <div className="sd-field">
        <span className="platforms-inline">
          <span className="ui-label">{t('EulerStream sign key')}</span>
          <StatusPill tone="success">{t('Configured')}</StatusPill>
        </span>
        <span className="platforms-inline">
          <code
            className="platforms-secret"
            title={t('Partial reveal: first 6 and last 4 of your saved key. Replace to enter a new one.')}
          >
            {value}
          </code>
          <button type="button" className="ui-btn-secondary ui-btn-sm" onClick={() => setReplacing(true)}>
            {t('Replace')}
          </button>
          <ConfirmButton
            className="ui-btn-ghost ui-btn-sm"
            title={t('Remove the saved key entirely')}
            confirmTitle={t('Click again to clear. It goes back to the shared one')}
            confirmContent={t('Clear?')}
            onConfirm={() => onSave('')}
          >
            {t('Clear [value]')}
          </ConfirmButton>
        </span>
        <span className="sd-hint">
          {t('Stored locally only. Reduces TikTok reconnect drops vs. the shared anonymous pool.')}
        </span>
      </div>
    );
  }
  return (
    <div className="sd-field">
      <span className="ui-label">
        {isSaved ? t('EulerStream sign key (replace)') : t('EulerStream sign key (optional)')}
      </span>
      <KeyBox isReplacing={isReplacing} onSave={onSave} onDone={() => setReplacing(false)} />
      <span className="sd-hint">
        {t("Only needed when TikTok's chat drops out often.")}{' '}
        {fillSlot(
          t('Free account at {x}. Press Enter or click outside to save.'),
          <ExternalLink href={EULERSTREAM_PAGE}>{verbatim('eulerstream.com')}</ExternalLink>,
        )}
      </span>
    </div>
  );
}
