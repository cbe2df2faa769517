import { t } from '../../../i18n/index.ts';
import { useSetting } from '../../../live/index.tsx';
import { apiPostWithToast } from '../../../services/api.ts';
import { Card, Pill, Pills, useSave } from './Pill.tsx';

/** The lock of the tests, and the chat window in VR. */
export function SystemCard() {
  const isLive = useSetting('productionMode');
  const save = useSave();

  async function switchMode() {
    const isSaved = await save(page => page.updateSetting('productionMode', !isLive));
    // What was tried out leaves the overlays.
    return isSaved && (isLive || apiPostWithToast('POST /api/chat/clear'));
  }
  const openVr = (clickThrough: boolean) => () =>
    apiPostWithToast('POST /api/vr/open', { body: { clickThrough } });

  return (
    <Card title={t('System')}>
      <Pills>
        <Pill
          label={isLive ? t('Live') : t('Dev')}
          on={isLive}
          title={isLive ? t('Production mode ON: test actions blocked') : t('Dev mode: test actions enabled')}
          onPress={switchMode}
        />
        <Pill label={t('VR on')} onPress={openVr(false)} />
        <Pill label={t('VR click-through')} onPress={openVr(true)} />
        <Pill isDangerous label={t('VR off')} onPress={() => apiPostWithToast('POST /api/vr/close')} />
      </Pills>
    </Card>
  );
}
