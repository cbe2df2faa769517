export { changedReward, draftOf, NEW_REWARD, type RewardDraft } from './fields.ts';
export { openTwitch, RefusalNotice } from './RefusalNotice.tsx';
export { RewardBasics, RewardForm } from './RewardForm.tsx';
