export { type ToastTone, toast, toastAfterReload } from './toast.ts';
