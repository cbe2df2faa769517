/*
 * Describes the polls page for the app's navigation: its label, search words, sections and a
 * sample preview of the poll overlay, with its code loaded on demand.
 */
import { msg } from '#shared/msg.ts';
import { type PageRecord, withSamples } from '../../../components/nav/record.ts';
import poll from './view.ts';

export default {
  key: 'polls',
  icon: 'vote',
  label: msg('Polls'),
  tutorial: 'add-an-overlay-to-obs',
  keywords: 'vote question chat twitch prediction channel points',
  load: () => import('./PollsPage.tsx'),
  preview: { width: 520, ...withSamples(poll) },
  sections: [msg('Twitch prediction'), msg('Chat poll voting')],
} satisfies PageRecord;
