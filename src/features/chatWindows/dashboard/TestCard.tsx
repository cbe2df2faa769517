/*
 * Posts made-up chat, alerts, likes, joins and gifts to the simulate endpoints. While
 * `productionMode` is on, a note takes the place of the buttons; SystemCard has the switch for it.
 */
import { t } from '../../../i18n/index.ts';
import { useSetting } from '../../../live/index.tsx';
import { apiPostWithToast } from '../../../services/api.ts';
import { Card, Pill, Pills } from './Pill.tsx';

/**
 * Builds the handler of a gift pill. The number on the pill is `diamondCount` times `repeatCount`:
 * 1 × 50 = 50 for the Rose, 20 × 10 = 200 for the Perfume. Nothing computes the label, so change
 * both together.
 */
const gift = (giftName: string, diamondCount: number, repeatCount: number) => () =>
  apiPostWithToast('POST /api/simulate/gift', { query: { giftName, diamondCount, repeatCount } });

/** Made-up chat and events, while tests are unlocked. */
export function TestCard() {
  const isLocked = useSetting('productionMode');
  return (
    <Card title={t('Test')}>
      {isLocked ? (
        <p>{t('Tests are locked.')}</p>
      ) : (
        <Pills>
          <Pill label={t('Chat')} onPress={() => apiPostWithToast('POST /api/simulate/chat')} />
          <Pill label={t('Alert')} onPress={() => apiPostWithToast('POST /api/simulate/alert')} />
          <Pill
            label="♥ ×12"
            onPress={() => apiPostWithToast('POST /api/simulate/like', { query: { count: 12 } })}
          />
          <Pill label={t('Join')} onPress={() => apiPostWithToast('POST /api/simulate/join')} />
          <Pill label="🎁 50" onPress={gift('Rose', 1, 50)} />
          <Pill label="🎁 200" onPress={gift('Perfume', 20, 10)} />
        </Pills>
      )}
    </Card>
  );
}
