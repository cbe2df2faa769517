import { apiRequest } from '../api.ts';
import type { Translation } from './translations.ts';

/** The app asks: no page may hold the streamer's key. */
export const translate = (text: string, target: string): Promise<Translation> =>
  apiRequest('POST /api/translation', { body: { text, target } });
