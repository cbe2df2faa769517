/*
 * Offers the speech pill under the name tts, and imports its code only when load is called.
 */
import type { View } from '../../services/pageAddress.ts';

export default { names: ['tts'], load: () => import('./overlays/SpeechPill.tsx') } satisfies View;
