import { msg } from '#shared/msg.ts';
import type { PageRecord } from '../../components/nav/record.ts';

export default {
  key: 'dataManager',
  icon: 'database',
  label: msg('Data'),
  keywords: 'backup restore export import share code commands nightbot reports',
  load: () => import('./DataPage.tsx'),
  sections: [msg('Backup and restore'), msg('Import commands'), msg('Share codes')],
  settings: [msg('Share usage and error reports'), msg('Include passwords and API keys')],
} satisfies PageRecord;
