import { triggerOf } from '../commandWords.ts';
import type { Settings } from '../settings/index.ts';

type Music = Settings['music'];

/** Where requests come from: never both. */
export function musicRequestSource({
  requestSource,
  redeemPlayEnabled,
}: Pick<Music, 'requestSource' | 'redeemPlayEnabled'>): 'chat' | 'redeem' {
  if (requestSource === 'chat' || requestSource === 'redeem') return requestSource;
  return redeemPlayEnabled ? 'redeem' : 'chat';
}

/** Viewers can ask for songs with channel points now. */
export const takesRedeems = (music: Music) => music.enabled && musicRequestSource(music) === 'redeem';

/** A reward by which viewers can ask for songs, as far as the app knows. */
export function hasReward(music: Music) {
  const { redeemMatch, redeemRewardId, redeemRewardTitle, redeemManaged, redeemMissing } = music;
  if (redeemMatch === 'any') return true;
  // Only of its own one does the app know that it is gone.
  if (redeemManaged && redeemMissing) return false;
  return (redeemMatch === 'id' ? redeemRewardId : redeemRewardTitle).trim() !== '';
}

/** As it is compared with what viewers type. */
export const commandWord = (configured: string, usual: string) => triggerOf(configured) || usual;
