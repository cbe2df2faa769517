export { ingestSiteNotice } from './cloudNotice.ts';
export { tellOfKeptFiles, unsavedWords } from './keptFiles.ts';
export { tellLostSignIns } from './lostSignIns.ts';
export {
  createNotifications,
  type NoticeRequest,
  type Notifications,
  SIGN_IN_NOTICE,
} from './notifications.ts';
