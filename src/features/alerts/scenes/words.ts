import { toText } from '#shared/settings/rules.ts';
import { inOneDirection } from '../../../overlay/direction.ts';
import type { SceneContext } from './plays.ts';

/** Programs that play scenes may send anything, or nothing. */
export const told = (context: SceneContext, field: keyof NonNullable<SceneContext>) =>
  context?.[field] ? toText(context[field]) : '';

/** What each placeholder of a text is filled with. */
const SCENE_TOKENS = {
  user: 'user',
  platform: 'platform',
  event: 'eventType',
  value: 'value',
  giftname: 'giftName',
} as const;

/** Other programs tell the value alone. */
const tokenOf = (context: SceneContext, token: keyof typeof SCENE_TOKENS) =>
  (token === 'value' && told(context, 'amount')) || told(context, SCENE_TOKENS[token]);

/** In one go: a viewer may be called "{value}". */
export const fillSceneTemplate = (template: string, context: SceneContext) =>
  inOneDirection(template, asShown =>
    template.replace(/\{(user|platform|event|value|giftname)\}/gi, (_, token: string) =>
      asShown(tokenOf(context, token.toLowerCase() as keyof typeof SCENE_TOKENS)),
    ),
  );
