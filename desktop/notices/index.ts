export { ingestSiteNotice } from './cloudNotice.ts';
export { tellLostSignIns } from './lostSignIns.ts';
export { createNotifications, type NoticeRequest, type Notifications } from './notifications.ts';
export { createUnsavedNotice } from './unsavedNotice.ts';
