export { changedReward, draftOf, NEW_REWARD, type RewardDraft } from './fields.ts';
export { RewardForm } from './RewardForm.tsx';
