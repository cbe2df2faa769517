import type { Settings } from '#shared/settings/index.ts';
import { useAppWindow, useSetting } from '../../live/index.tsx';

export type BotSettings = Settings['sendaroBot'];
/** The parts of the section that are edited field by field. */
type Part = {
  [Key in keyof BotSettings]: BotSettings[Key] extends unknown[] | string | number | boolean ? never : Key;
}[keyof BotSettings];

/** Fields to lay over the newest value, or how they follow from it: the drawn one may be older. */
type Change<Value> = Partial<Value> | ((newest: Value) => Partial<Value>);
const laid = <Value extends object>(newest: Value, change: Change<Value>): Value => ({
  ...newest,
  ...(typeof change === 'function' ? change(newest) : change),
});

/** How the bot's pages change its settings. Whoever uses nothing else is drawn again by none of them. */
export function useBotEdits() {
  const { updateSetting, saved } = useAppWindow();
  const patch = (change: Change<BotSettings>) => updateSetting('sendaroBot', old => laid(old, change));
  return {
    patch,
    patchIn: <Key extends Part>(part: Key, change: Change<BotSettings[Key]>) =>
      patch(newest => ({ [part]: laid<BotSettings[Key]>(newest[part], change) })),
    saved,
  };
}

export type BotEdits = ReturnType<typeof useBotEdits>;

/** The same beside the settings themselves. */
export function useBot() {
  const bot = useSetting('sendaroBot');
  return { bot, ...useBotEdits() };
}
