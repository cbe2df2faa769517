/*
 * Builds made-up posts and matching connections for showing a filled list. Each post starts from
 * postToEdit's defaults and then overrides what the list needs, with times that fit the status
 * asked for.
 */
import type { ScheduledPost, SchedulerData, SchedulerPlatform } from '#shared/contract/videoScheduler.ts';
import { verbatim } from '#shared/msg.ts';
import { postToEdit } from './posts.ts';

const DAY_MS = 24 * 3600 * 1000;

const POSTS: readonly [title: string, platforms: readonly SchedulerPlatform[]][] = [
  [verbatim('The last level, without a hit'), ['youtube', 'tiktok']],
  [verbatim('Chat picks my next game'), ['youtube', 'instagram', 'tiktok']],
  [verbatim('Five minutes that went wrong'), ['youtube']],
  [verbatim('We are live on Friday'), ['twitter', 'instagram']],
];

/** What a list of posts will look like. */
export function samplePosts(status: 'scheduled' | 'draft' | 'published'): ScheduledPost[] {
  // Read once, so all the posts are dated from the same moment.
  const now = Date.now();
  return POSTS.map(([title, platforms], index) => {
    // The first post is one day away and the fourth four days: ahead of now for scheduled ones,
    // behind it for published ones. Drafts get neither time.
    const away = (index + 1) * DAY_MS;
    return {
      ...postToEdit(null),
      id: `sample-${index}`,
      status,
      title,
      videoUrl: 'https://videos.example/1.mp4',
      platforms: Object.fromEntries(platforms.map(id => [id, { enabled: true }])),
      scheduleType: 'specific',
      scheduledAt: status === 'scheduled' ? now + away : null,
      publishedAt: status === 'published' ? now - away : null,
    };
  });
}

/**
 * All four entries share this one object, so a change to one would show in each.
 */
const there = { connected: true, username: 'you' };
export const SAMPLE_CONNECTIONS: SchedulerData['connections'] = {
  youtube: there,
  instagram: there,
  tiktok: there,
  twitter: there,
};
