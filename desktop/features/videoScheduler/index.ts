export { createAccount, masked, NotSetUp, type SchedulerAccount } from './account.ts';
export {
  type Advisor,
  createAdvice,
  gridOfDays,
  instagramAudience,
  youtubeDays,
} from './advice/index.ts';
export { createPosts, emptyData, findTags, loadData } from './savedPosts.ts';
export { createUnfinishedUploads } from './unfinishedUploads.ts';
export { createUploads, UPLOAD_KINDS, type Uploads } from './uploads.ts';
