export { createStreamLog, StreamLogContext } from './streamLog.ts';
