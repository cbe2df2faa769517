/*
 * Describes the Stream Deck page for the app's navigation, and imports the page's own code only
 * when load is called.
 */
import { msg } from '#shared/msg.ts';
import type { PageRecord } from '../../components/nav/record.ts';

export default {
  key: 'streamDeck',
  icon: 'gamepad',
  label: 'Stream Deck',
  tutorial: 'control-sendaro-from-a-stream-deck',
  keywords: 'elgato keys buttons plugin key style theme loupedeck companion touch portal dial hotkey',
  load: () => import('./StreamDeckPage.tsx'),
  sections: [msg('Your actions'), msg('Suggested actions')],
} satisfies PageRecord;
