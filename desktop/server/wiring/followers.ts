import { createFollowers } from '../../features/followers/index.ts';
import type { Ground, Wired } from './ground.ts';

/** Who follows, where the chat doesn't say. */
export function wireFollowers({ shell }: Ground): Wired {
  const followers = createFollowers({ userDataDir: shell.paths.userData() });
  return { chatSteps: { followers: followers.note }, stop: followers.stop };
}
