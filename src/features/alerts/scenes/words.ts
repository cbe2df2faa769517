import { toText } from '#shared/settings/rules.ts';
import type { SceneContext } from './plays.ts';

/** What each placeholder of a text is filled with, in this order. */
const SCENE_TOKENS = {
  user: 'user',
  platform: 'platform',
  event: 'eventType',
  value: 'value',
  giftname: 'giftName',
} as const;

/** Programs that play scenes may send anything, or nothing. */
export const told = (context: SceneContext, field: keyof NonNullable<SceneContext>) =>
  context?.[field] ? toText(context[field]) : '';

export const fillSceneTemplate = (template: string, context: SceneContext) =>
  Object.entries(SCENE_TOKENS).reduce(
    (text, [token, field]) => text.replace(new RegExp(`\\{${token}\\}`, 'gi'), () => told(context, field)),
    template,
  );
