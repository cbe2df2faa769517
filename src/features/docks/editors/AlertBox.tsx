export { AlertBoxEditor as default } from '../../alerts/index.ts';
