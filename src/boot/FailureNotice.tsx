import type { CSSProperties } from 'react';
import { t } from '../i18n/index.ts';
import { isOverlayPage } from '../services/pageAddress.ts';

// Its looks stand here: the style sheet may be the very file that is missing.
const NOTE: CSSProperties = {
  position: 'fixed',
  left: 8,
  bottom: 8,
  zIndex: 2147483647,
  padding: '4px 8px',
  borderRadius: 6,
  background: '#7f1d1d',
  color: '#ffffff',
  font: '11px system-ui, sans-serif',
};

const BANNER: CSSProperties = {
  position: 'fixed',
  top: 16,
  left: '50%',
  transform: 'translateX(-50%)',
  zIndex: 2147483647,
  display: 'flex',
  alignItems: 'center',
  gap: 20,
  width: 'max-content',
  maxWidth: 'min(560px, calc(100vw - 32px))',
  padding: '14px 16px 14px 20px',
  boxSizing: 'border-box',
  borderRadius: 14,
  background: '#1a1b34',
  boxShadow: '0 0 0 1px rgba(251, 191, 36, 0.35), 0 16px 40px -8px rgba(3, 4, 12, 0.7)',
  color: '#fde68a',
  font: '14px/1.45 "Inter Variable", system-ui, sans-serif',
};

const BUTTON: CSSProperties = {
  flex: 'none',
  padding: '8px 16px',
  border: 0,
  borderRadius: 10,
  background: '#fde68a',
  color: '#1a1b34',
  font: 'inherit',
  fontWeight: 600,
  cursor: 'pointer',
};

const ReloadButton = () => (
  <button type="button" style={BUTTON} onClick={() => location.reload()}>
    {t('Reload')}
  </button>
);

/** A file of the page hangs, and may still come. Viewers see nothing of that. */
export const SlowNotice = () =>
  !isOverlayPage() && (
    <div role="status" style={BANNER}>
      <div>
        <strong>{t('Still loading…')}</strong>
        <div>{t('If nothing shows in a minute, click Reload.')}</div>
      </div>
      <ReloadButton />
    </div>
  );

/** `lost`: a file of the page didn't arrive; otherwise the page itself broke. */
export function FailureNotice({ lost }: { lost: boolean }) {
  if (isOverlayPage()) {
    return <div style={NOTE}>{lost ? t("This page didn't load") : t('Overlay error')}</div>;
  }
  return (
    <div role="alert" style={BANNER}>
      <div>
        <strong>{lost ? t("This page didn't load") : t('Something in the app broke')}</strong>
        <div>
          {lost
            ? t("Click Reload. If it happens again, restart Sendaro when you're not live.")
            : t("Your stream isn't affected. Reload brings the window back. We've been told about it.")}
        </div>
      </div>
      <ReloadButton />
    </div>
  );
}
