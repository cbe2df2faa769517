import { msg } from '#shared/msg.ts';
import { type PageRecord, withSamples } from '../../components/nav/record.ts';
import giftAlert from '../alerts/gifts/view.ts';

export default {
  key: 'vrOverlay',
  icon: 'radio',
  label: msg('Chat Window'),
  tabs: [
    {
      key: 'vrAlerts',
      icon: 'gift',
      label: msg('Alerts'),
      keywords: 'vr gift sub tip cards window',
      load: () => import('../alerts/VrAlertsTab.tsx'),
      preview: { width: 'fit', ...withSamples(giftAlert) },
    },
  ],
} satisfies PageRecord;
