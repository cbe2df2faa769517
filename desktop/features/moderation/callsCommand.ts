import { cmdAllowsPlatform, matchCmd } from '#shared/commandWords.ts';
import type { ShownMessage } from '#shared/contract/hub.ts';
import { commandWord, takesRedeems } from '#shared/music/rules.ts';
import { itemsOf, own, toText } from '#shared/settings/rules.ts';
import type { Settings } from '../../store/index.ts';

const isOn = (command: unknown) => own(command, 'enabled') !== false;

/** The words by which chat calls what isn't the bot's. */
const otherWords = ({ nativeTts, music, actions, customScenes }: Settings): unknown[] => [
  ...Object.values(nativeTts.commands).map(command => isOn(command) && own(command, 'trigger')),
  commandWord(music.commandPlay, '!play'),
  music.skipEnabled && commandWord(music.commandSkip, '!skip'),
  music.revokeEnabled && commandWord(music.commandRevoke, '!revoke'),
  ...(actions.enabled ? actions.items : [])
    .filter(isOn)
    .flatMap(({ triggers }) => itemsOf(triggers))
    .map(trigger => own(trigger, 'type') === 'chat_command' && own(own(trigger, 'params'), 'command')),
  ...customScenes.scenes.map(({ trigger }) => trigger.type === 'chat_command' && trigger.chatCommand),
];

/** Whether the line calls anything that the app has. Behind a mere "!" anybody could write anything. */
export function callsCommand(settings: Settings, { platform, text, rewardId }: ShownMessage): boolean {
  // Twitch repeats in chat which song a viewer has paid for.
  if (rewardId && rewardId === settings.music.redeemRewardId && takesRedeems(settings.music)) return true;
  const line = toText(text).trim();
  if (!line.startsWith('!')) return false;
  const { commands, customCommands } = settings.sendaroBot;
  return (
    [...Object.values(commands), ...customCommands].some(
      command => command.enabled && cmdAllowsPlatform(command, platform) && matchCmd(line, command) !== null,
    ) || otherWords(settings).some(word => word && matchCmd(line, { name: toText(word) }) !== null)
  );
}
