/*
 * Draws a toggle over one boolean setting and keeps no state of its own. A click hands the
 * opposite value to `update`, and the icon, words, title and pressed state follow only once the
 * owner passes new settings back.
 */
import { Lock, LockOpen } from 'lucide-react';
import { t } from '../../i18n/index.ts';

interface TestModeButtonProps {
  settings: { productionMode?: boolean };
  update: (key: 'productionMode', value: boolean) => void;
}

/** Locks and unlocks whatever sends fake chat and alerts. */
export function TestModeButton({ settings, update }: TestModeButtonProps) {
  // A missing setting counts as unlocked, so the first click sends true. `aria-pressed` needs a
  // real boolean too: undefined would drop the attribute.
  const locked = Boolean(settings.productionMode);

  return (
    <button
      type="button"
      className="ui-topbtn sd-test-mode"
      aria-pressed={locked}
      data-found-as="Tests locked"
      title={
        locked
          ? t(
              'Tests are locked. Nothing fake can go out on your stream. This does NOT mean you are on air. Click to unlock tests and get the Test menu.',
            )
          : t(
              'Tests are unlocked, so test buttons can send fake alerts and chat. This does NOT mean you are on air. Click to lock tests before you stream.',
            )
      }
      onClick={() => update('productionMode', !locked)}
    >
      {locked ? <Lock size={14} aria-hidden="true" /> : <LockOpen size={14} aria-hidden="true" />}
      {locked ? t('Tests locked') : t('Test mode')}
    </button>
  );
}
