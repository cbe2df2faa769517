/*
 * Describes the emote wall's single page in the navigation: the words that find it, its import on
 * demand and a preview made by withSamples.
 */
import { msg } from '#shared/msg.ts';
import { type PageRecord, withSamples } from '../../../components/nav/record.ts';
import emoteWall from './view.ts';

export default {
  key: 'emoteWall',
  icon: 'smile',
  label: msg('Emote Wall'),
  tutorial: 'add-an-overlay-to-obs',
  keywords: 'emoji emotes float rain gifts',
  load: () => import('./EmoteWallPage.tsx'),
  preview: { width: 'fit', ...withSamples(emoteWall) },
  settings: [msg('Unicode emoji'), msg('Direction'), msg('Max on screen')],
} satisfies PageRecord;
