import { t } from '../i18n/index.ts';
import { isInsideObs, readAddress } from '../services/pageAddress.ts';

export default function UnknownOverlayPage() {
  // Viewers would read it on stream.
  if (isInsideObs()) return null;
  return (
    <main
      style={{
        position: 'fixed',
        inset: 0,
        display: 'grid',
        placeContent: 'center',
        gap: 8,
        padding: 24,
        textAlign: 'center',
        background: 'var(--ground, #0b0c1a)',
        color: 'var(--text-1, #f4f3ff)',
      }}
    >
      <h1 style={{ margin: 0, fontSize: 24, overflowWrap: 'anywhere' }}>
        {t("There's no overlay called “{view}”", { view: readAddress().typedView })}
      </h1>
      <p style={{ margin: 0, color: 'var(--text-3, #b9bbd8)' }}>
        {t("Check the address: copy it again from the app's OBS Sources page.")}
      </p>
    </main>
  );
}
