/*
 * Describes the Data page to the navigation, with labels and search words at hand before the page
 * itself is loaded.
 */
import { msg } from '#shared/msg.ts';
import type { PageRecord } from '../../components/nav/record.ts';

export default {
  key: 'dataManager',
  icon: 'database',
  label: msg('Data'),
  tutorial: 'read-past-chat-and-import-bot-commands',
  keywords:
    'backup restore export import settings new pc share code commands nightbot reports telemetry chat log history guest co-host link',
  // Imported on call, so the page's code isn't loaded along with this record.
  load: () => import('./DataPage.tsx'),
  sections: [
    msg('Backup and restore'),
    msg('Share chat with a guest'),
    msg('Share codes'),
    msg('Chat logs'),
    msg('Saved streams'),
    msg('Import commands'),
  ],
  settings: [msg('Share usage and error reports'), msg('Include passwords and API keys')],
} satisfies PageRecord;
