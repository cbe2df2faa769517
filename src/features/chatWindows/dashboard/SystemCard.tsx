/*
 * Draws the switch that locks the tests and the buttons that open and close the chat window in VR.
 * The lock is the `productionMode` setting, which TestCard reads too; the VR buttons post to the
 * server and keep no state here.
 */
import { t } from '../../../i18n/index.ts';
import { useSetting } from '../../../live/index.tsx';
import { apiPostWithToast } from '../../../services/api.ts';
import { Card, Pill, Pills, useSave } from './Pill.tsx';

/** The lock of the tests, and the chat window in VR. */
export function SystemCard() {
  const isLocked = useSetting('productionMode');
  const save = useSave();

  const switchMode = () => save(page => page.updateSetting('productionMode', !isLocked));
  // Returns a handler, so nothing is posted while rendering, only on a press.
  const openVr = (clickThrough: boolean) => () =>
    apiPostWithToast('POST /api/vr/open', { body: { clickThrough } });

  // The lock's label names the present state, its title what a press will do.
  return (
    <Card title={t('System')}>
      <Pills>
        <Pill
          label={isLocked ? t('Tests locked') : t('Test mode')}
          on={isLocked}
          title={isLocked ? t('Unlock tests') : t('Lock tests')}
          onPress={switchMode}
        />
        <Pill label={t('VR on')} onPress={openVr(false)} />
        <Pill label={t('VR click-through')} onPress={openVr(true)} />
        <Pill isDangerous label={t('VR off')} onPress={() => apiPostWithToast('POST /api/vr/close')} />
      </Pills>
    </Card>
  );
}
