/*
 * Registers the labels page for navigation and search, with a preview based on the overlay's own
 * view.
 */
import { msg } from '#shared/msg.ts';
import { type PageRecord, withSamples } from '../../../components/nav/record.ts';
import labels from './view.ts';

export default {
  key: 'labels',
  icon: 'scroll',
  label: msg('Labels'),
  tutorial: 'add-an-overlay-to-obs',
  keywords: 'latest top follower sub cheer tip donator donation text counter',
  // A dynamic import keeps the page's code unloaded until it is opened.
  load: () => import('./LabelsPage.tsx'),
  preview: { width: 520, ...withSamples(labels) },
  sections: [msg('Stream labels'), msg('Your own labels')],
} satisfies PageRecord;
