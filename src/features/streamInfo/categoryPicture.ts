import type { CategoryHit, FoundCategory } from '#shared/contract/streamInfo.ts';

/** The small size of a category's picture. */
export const categoryPicture = ({ box_art_url = '', thumbnail }: Partial<FoundCategory & CategoryHit>) =>
  (box_art_url || thumbnail || '').replace(/52x72|\{width\}x\{height\}/, '26x36');
