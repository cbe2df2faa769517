import { createFollowers } from '../../features/followers/index.ts';
import type { Ground, Wired } from './ground.ts';

/** Who follows, where the chat doesn't say. */
export function wireFollowers({ keeper }: Ground): Wired {
  const followers = createFollowers({ keeper });
  return { chatSteps: { followers: followers.note } };
}
