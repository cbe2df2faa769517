/*
 * Holds the fixed choices for describing a post, each a value with a label marked for translation.
 * The lists aren't interchangeable even where labels agree: "Gaming" is `gaming` in the first and
 * `20` among the YouTube categories. Those numbers are strings with gaps between them, so an
 * entry's position says nothing about its value.
 */
import { msg } from '../../i18n/index.ts';

/** Those that the advice on posting times tells apart. */
export const CONTENT_CATEGORIES = [
  { value: 'gaming', label: msg('Gaming') },
  { value: 'lifestyle', label: msg('Lifestyle') },
  { value: 'educational', label: msg('Educational') },
  { value: 'entertainment', label: msg('Entertainment') },
  { value: 'music', label: msg('Music') },
] as const;

/**
 * The form of the content, chosen apart from its subject. `as const` keeps the values as literal
 * types, so a mistyped one can be caught when compiling.
 */
export const CONTENT_TYPES = [
  { value: 'video', label: msg('Long-form video') },
  { value: 'short', label: msg('Short / Clip') },
  { value: 'live_highlight', label: msg('Live highlight') },
  { value: 'tutorial', label: msg('Tutorial') },
  { value: 'vlog', label: msg('Vlog') },
] as const;

/** By YouTube's own numbers. */
export const YOUTUBE_CATEGORIES = [
  { value: '1', label: msg('Film & Animation') },
  { value: '2', label: msg('Autos & Vehicles') },
  { value: '10', label: msg('Music') },
  { value: '15', label: msg('Pets & Animals') },
  { value: '17', label: msg('Sports') },
  { value: '19', label: msg('Travel & Events') },
  { value: '20', label: msg('Gaming') },
  { value: '22', label: msg('People & Blogs') },
  { value: '23', label: msg('Comedy') },
  { value: '24', label: msg('Entertainment') },
  { value: '25', label: msg('News & Politics') },
  { value: '26', label: msg('Howto & Style') },
  { value: '27', label: msg('Education') },
  { value: '28', label: msg('Science & Technology') },
] as const;
