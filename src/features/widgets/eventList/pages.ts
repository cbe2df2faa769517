/*
 * Describes the event list's page for the navigation: its label and search words, the page itself,
 * imported on demand, and a 480 by 310 preview built from the overlay's view.
 */
import { msg } from '#shared/msg.ts';
import { type PageRecord, withSamples } from '../../../components/nav/record.ts';
import eventList from './view.ts';

export default {
  key: 'eventList',
  icon: 'activity',
  label: msg('Event List'),
  tutorial: 'add-an-overlay-to-obs',
  keywords: 'recent supporters follows subs gifts cheers tips raids',
  load: () => import('./EventListPage.tsx'),
  preview: { width: 480, height: 310, ...withSamples(eventList) },
  settings: [msg('Rows shown'), msg('Empty the list when a stream starts')],
} satisfies PageRecord;
