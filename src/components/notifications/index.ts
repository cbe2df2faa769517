export { NotificationCenter } from './NotificationCenter.tsx';
export { useUnreadCount } from './useNotices.ts';
