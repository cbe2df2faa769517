import { Lock, LockOpen } from 'lucide-react';
import { t } from '../../i18n/index.ts';

interface TestModeButtonProps {
  settings: { productionMode?: boolean };
  update: (key: 'productionMode', value: boolean) => void;
  /** Request base of the app; with it, locking the tests also clears the test chat. */
  base?: string;
}

/** Locks and unlocks whatever sends fake chat and alerts. */
export function TestModeButton({ settings, update, base }: TestModeButtonProps) {
  const locked = Boolean(settings.productionMode);

  function toggle() {
    update('productionMode', !locked);
    // The lock counts, whether the test chat could be cleared or not.
    if (!locked && base !== undefined) fetch(`${base}/api/chat/clear`, { method: 'POST' }).catch(() => {});
  }

  return (
    <button
      type="button"
      className="ui-topbtn sd-test-mode"
      aria-pressed={locked}
      title={
        locked
          ? t(
              'Tests are locked. Nothing fake can go out on your stream. This does NOT mean you are on air. Click to unlock tests and get the Test menu.',
            )
          : t(
              'Tests are unlocked, so test buttons can send fake alerts and chat. This does NOT mean you are on air. Click to lock tests before you stream.',
            )
      }
      onClick={toggle}
    >
      {locked ? <Lock size={14} aria-hidden="true" /> : <LockOpen size={14} aria-hidden="true" />}
      {locked ? t('Tests locked') : t('Test mode')}
    </button>
  );
}
