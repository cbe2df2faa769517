/*
 * Describes the likes page for the navigation, with tabs for the hearts' style, their motion and
 * the join cards. Each tab loads its code on demand and names the overlay to preview.
 */
import { msg } from '#shared/msg.ts';
import { type PageRecord, type Preview, withSamples } from '../../../components/nav/record.ts';
import tiktokJoins from '../tiktokJoins/view.ts';
import tiktokLikes from './view.ts';

/**
 * Shared by both heart tabs, as they change the same overlay; the joins tab has its own. The pair
 * under profile matches the names parts.tsx uses to build the overlay's address.
 */
const preview: Preview = {
  width: 'fit',
  ...withSamples(tiktokLikes),
  profile: ['likes', 'likesProfile'],
};

/**
 * The texts under settings repeat labels drawn in the tabs, so a reworded label needs changing
 * here too.
 */
export default {
  key: 'tiktokLikes',
  icon: 'heart',
  label: msg('Likes'),
  tutorial: 'add-an-overlay-to-obs',
  tabs: [
    {
      key: 'likesStyle',
      icon: 'palette',
      label: msg('Style'),
      keywords: 'tiktok hearts color size avatar',
      load: () => import('./LikesStyleTab.tsx'),
      preview,
      settings: [msg('Random heart color'), msg('Base heart size')],
    },
    {
      key: 'likesBehavior',
      icon: 'motion',
      label: msg('Motion'),
      keywords: 'tiktok hearts speed drift',
      load: () => import('./LikesMotionTab.tsx'),
      preview,
    },
    {
      key: 'tiktokJoins',
      icon: 'community',
      label: msg('Joins'),
      keywords: 'tiktok viewers joined cards',
      load: () => import('../tiktokJoins/JoinsTab.tsx'),
      preview: { width: 420, ...withSamples(tiktokJoins) },
      settings: [msg('Join sound')],
    },
  ],
} satisfies PageRecord;
