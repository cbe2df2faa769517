import { keep, recall } from '../../services/stored.ts';

const STORED = 'sendaro.ttsSetup';

/** Whether the streamer has been through the read-aloud setup. It is kept in this browser only. */
export const ttsSetupDone = () => Boolean(recall(STORED));
export const markTtsSetupDone = (how: 'done' | 'skipped') => keep(STORED, how);
