/*
 * Turns the page's save state into one small status pill.
 */
import { Check, TriangleAlert } from 'lucide-react';
import { type Icon, StatusPill } from '../../../components/controls/index.ts';
import { LogoMark } from '../../../components/motion/index.ts';
import { t } from '../../../i18n/index.ts';
import type { SaveState } from './useChoices.ts';

const Busy: Icon = () => <LogoMark size={11} />;

/** Every choice is saved by itself: this says so. */
export function SaveStateChip({
  error,
  saving,
  savedOnce,
}: Pick<SaveState, 'error' | 'saving' | 'savedOnce'>) {
  // The order decides when several are true: a failure shows even while another save still runs,
  // until the next `begin()` clears it. `savedOnce` is never set back, so the last pill is for the
  // time before the first save.
  if (error) {
    return (
      <StatusPill tone="danger" icon={TriangleAlert}>
        {t('Not saved')}
      </StatusPill>
    );
  }
  if (saving) return <StatusPill icon={Busy}>{t('Saving…')}</StatusPill>;
  if (savedOnce) {
    return (
      <StatusPill tone="success" icon={Check}>
        {t('Saved just now')}
      </StatusPill>
    );
  }
  return <StatusPill>{t('All changes saved')}</StatusPill>;
}
