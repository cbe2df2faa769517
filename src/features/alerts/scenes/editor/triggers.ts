/*
 * Gives each kind of trigger its label and colour. The `Record` is keyed by the trigger types of
 * `CustomScene`, so a type added there fails type checking until it has an entry here.
 */
import { msg } from '#shared/msg.ts';
import type { CustomScene } from '#shared/settings/customScenes.ts';
import { HUES } from '../../../../theme/tokens.ts';

export type Trigger = CustomScene['trigger'];

/** What starts a scene, and the colour that it is known by. */
export const TRIGGERS: Record<Trigger['type'], { label: string; color: string }> = {
  manual: { label: msg('Manual'), color: HUES.slate },
  follow: { label: msg('Follow'), color: HUES.pink },
  sub: { label: msg('Sub or member'), color: HUES.violet },
  gift: { label: msg('Gift'), color: HUES.gold },
  raid: { label: msg('Raid'), color: HUES.orange },
  chat_command: { label: msg('Chat command'), color: HUES.green },
};
