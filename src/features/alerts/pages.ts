/*
 * Describes the Alerts page to the navigation: one record with two tabs, the Alert Box and the
 * Scene Editor. Labels are marked with msg rather than translated here, as the record is built
 * once when the module loads.
 */
import { msg } from '#shared/msg.ts';
import { type PageRecord, withSamples } from '../../components/nav/record.ts';
import alertBox from './box/view.ts';

export default {
  key: 'alertBox',
  icon: 'alert',
  label: msg('Alerts'),
  tutorial: 'add-alerts-to-your-stream',
  tabs: [
    {
      key: 'alertBox',
      icon: 'alert',
      label: msg('Alert Box'),
      railLabel: msg('Alerts'),
      keywords: 'follows subs tiktok gifts raids tips donations cheers sound video rules test',
      // Imported on demand, so the editor's code isn't loaded along with this record.
      load: () => import('./AlertBoxTab.tsx'),
      preview: { width: 600, height: 360, ...withSamples(alertBox) },
      sections: [msg('When alerts pile up'), msg('Spoken alert'), msg('Illustration')],
      settings: [msg('Read tips and donations aloud')],
    },
    {
      key: 'customScenes',
      icon: 'scene',
      label: msg('Scene Editor'),
      railLabel: msg('Scenes'),
      keywords: 'custom scenes layers text emoji picture avatar animation canvas',
      load: () => import('./ScenesTab.tsx'),
    },
  ],
} satisfies PageRecord;
