/*
 * Describes the stream info page for the app's navigation: its key, icon, search words and the
 * headings and settings found on it.
 */
import { msg } from '#shared/msg.ts';
import type { PageRecord } from '../../components/nav/record.ts';

export default {
  key: 'streamInfo',
  icon: 'flag',
  label: msg('Stream Info'),
  tutorial: 'set-one-stream-title-everywhere',
  keywords: 'title category game tags marker shield preset',
  // Imported on call, so reading this record doesn't load the page.
  load: () => import('./StreamInfoPage.tsx'),
  sections: [msg('Presets'), msg('Shield mode'), msg('Stream marker'), msg('Across platforms')],
  settings: [
    msg('Count viewers from'),
    msg('A stream starts when'),
    msg('Follower-only chat'),
    msg('Sub-only chat'),
    msg('Slow mode'),
  ],
  alsoCalled: { 'Title, category and tags': msg('Change the stream title') },
} satisfies PageRecord;
