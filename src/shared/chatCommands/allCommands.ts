/** The commands that chat can call now, feature by feature, as the settings stand. */
import { asCalled, cmdAllowsPlatform, triggerOf, triggersFor, worksOn } from '../commandWords.ts';
import { commandWord } from '../music/rules.ts';
import type { Settings } from '../settings/index.ts';
import { itemsOf, own, toText } from '../settings/rules.ts';
import type { ChatCommand } from './calls.ts';

/** Moderators write replies and quotes with these. */
const KEEP_TEXT = ['addcom', 'editcom', 'quote'];

const WORDLESS = ['clip', 'uptime', 'adtimer', 'commands'];
/** Where a reply says what was typed behind the command. */
const TYPED = /[{(]\s*(?:args?\d*|query|echo|touser|target|[1-9]\d*)\b/i;

/** Of one of the streamer's own, which may be called like a built-in one. */
export const ownCommandId = (id: string) => `own ${id}`;

/** Also while its answer waits to be said. */
export function isBotCommandOn({ sendaroBot: bot }: Pick<Settings, 'sendaroBot'>, id: string) {
  const command = own(bot.commands, id) ?? bot.customCommands.find(one => ownCommandId(one.id) === id);
  return Boolean(own(command, 'enabled'));
}

/** The built-in ones by their keys, then the streamer's own. */
export function botCommands({ sendaroBot: bot }: Pick<Settings, 'sendaroBot'>): ChatCommand[] {
  // Where the streamer has switched the bot off, another one may be meant.
  if (!bot.enabled) return [];
  const all = [
    ...Object.entries(bot.commands).map(([id, command]) => ({
      id,
      command,
      takesWords: () => !WORDLESS.includes(id),
    })),
    ...bot.customCommands.map(command => ({
      id: ownCommandId(command.id),
      command,
      takesWords: () => TYPED.test(command.response),
    })),
  ];
  return all
    .filter(({ command }) => command.enabled)
    .map(({ id, command, takesWords }) => ({
      id,
      takesWords,
      words: triggersFor(command),
      isOn: platform => own(bot.platforms, platform) !== false && cmdAllowsPlatform(command, platform),
      worksOn: platform => worksOn(command, platform),
      keepsText: KEEP_TEXT.includes(id),
    }));
}

/** Those of read-aloud. A word without its "!" never answers there. */
export function speechCommands({
  ttsEngine,
  nativeTts,
}: Pick<Settings, 'ttsEngine' | 'nativeTts'>): ChatCommand[] {
  // The app's own speech must be chosen by name: whoever left it open may use these words for the bot.
  if (ttsEngine.toLowerCase() !== 'native') return [];
  return (['skip', 'stop', 'voices', 'voice'] as const).flatMap(id => {
    const command = own(nativeTts.commands, id);
    const word = asCalled(own(command, 'trigger')).trim();
    return own(command, 'enabled') === true && word.startsWith('!')
      ? { id, words: [word], takesWords: () => id === 'voice' }
      : [];
  });
}

/** Song requests that are off still say so. */
export function musicCommands({ music }: Pick<Settings, 'music'>): ChatCommand[] {
  const { enabled, skipEnabled, revokeEnabled, commandPlay, commandSkip, commandRevoke, platforms } = music;
  const command = (id: string, word: string): ChatCommand => ({
    id,
    words: [word],
    match: 'start',
    takesWords: () => id === 'play',
    asksForSong: enabled && id === 'play',
    isOn: platform => own(platforms, platform) === true,
  });
  return [
    command('play', commandWord(commandPlay, '!play')),
    ...(enabled && skipEnabled ? [command('skip', commandWord(commandSkip, '!skip'))] : []),
    ...(enabled && revokeEnabled ? [command('revoke', commandWord(commandRevoke, '!revoke'))] : []),
  ];
}

/** The word that skips songs and speech alike, if it is one: while a message is read, it skips that. */
export function sharedSkip(settings: Parameters<typeof speechCommands>[0] & Pick<Settings, 'music'>) {
  const [ofSpeech, ofMusic] = [speechCommands(settings), musicCommands(settings)].map(
    commands => commands.find(({ id }) => id === 'skip')?.words[0],
  );
  return ofSpeech === ofMusic ? ofSpeech : undefined;
}

/** What the trigger of an action asks for. */
export function actionCommand(id: string, params: unknown): ChatCommand {
  const platform = toText(own(params, 'platform')).trim().toLowerCase();
  const mode = toText(own(params, 'matchMode')).toLowerCase();
  return {
    id,
    words: [triggerOf(own(params, 'command'))].filter(word => word !== '!'),
    match: mode === 'exact' || mode === 'anywhere' ? mode : 'start',
    takesWords: () => mode !== 'anywhere',
    isOn: on => ['', 'any', '-', on.toLowerCase()].includes(platform),
  };
}
export const actionCommands = ({ actions }: Pick<Settings, 'actions'>): ChatCommand[] =>
  (actions.enabled ? actions.items : [])
    .filter(action => own(action, 'enabled') !== false)
    .flatMap(({ triggers }) => itemsOf(triggers))
    .filter(trigger => own(trigger, 'type') === 'chat_command')
    .map(trigger => actionCommand(toText(own(trigger, 'id')), own(trigger, 'params')));

/** By the scene that it plays. */
export const sceneCommands = ({ customScenes }: Pick<Settings, 'customScenes'>): ChatCommand[] =>
  customScenes.scenes
    .filter(({ trigger }) => own(trigger, 'type') === 'chat_command')
    .map(({ id, trigger }) => ({
      id,
      words: [asCalled(own(trigger, 'chatCommand')).trim()],
      match: 'letters',
      takesWords: () => false,
      isOn: on => ['', '*', on].includes(toText(own(trigger, 'platform'))),
    }));
