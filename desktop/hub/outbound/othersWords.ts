import { namedViewer } from '#shared/channelName.ts';
import { rolesOf } from '#shared/roles.ts';
import { itemsOf, own, toText } from '#shared/settings/rules.ts';
import { withoutCommand } from '../../lib/viewersWords.ts';
import { type OthersWords, wordsOfName } from '../../platforms/index.ts';
import { partsFrom } from './partsFrom.ts';

const NAMES = ['user', 'userName', 'userLogin', 'uniqueId', 'fromUser', 'fromUserLogin'];
/** Raw events of outside programs call it "input". */
const TEXTS = ['text', 'userInput', 'input'];

type Viewer = NonNullable<OthersWords['viewer']>;

const textsIn = (viewer: Viewer, fields: readonly string[]) =>
  [...new Set(fields.map(field => toText(viewer[field])))].filter(text => text.trim());

/** Without `commands`, which the streamer has named. Whatever else begins with a "!" is the viewer's. */
const wordsTyped = (viewer: Viewer, commands: readonly string[]) =>
  textsIn(viewer, TEXTS)
    .flatMap(text => text.trim().split(/\s+/))
    .filter(word => !commands.includes(word.toLowerCase()));

/** What of a text for chat neither the streamer nor a moderator wrote, as it would be said there. */
export function othersWordsIn(
  text: string,
  { viewer = {}, others = [] }: OthersWords,
  commands: readonly string[] = [],
): string {
  // What those wrote is theirs to say.
  const isTrusted = rolesOf(viewer).moderator;
  const names = [...(isTrusted ? [] : textsIn(viewer, NAMES)), ...others.filter(Boolean)];
  const emotes = itemsOf(viewer.fragments).flatMap(part =>
    own(part, 'type') === 'emote' ? toText(own(part, 'text')) : [],
  );
  // Emotes are mostly in capitals too.
  const said = [...new Set([...names, ...emotes])]
    .filter(Boolean)
    // One may stand within another: ANN asks for "ANNIVERSARY".
    .sort((a, b) => b.length - a.length)
    .reduce((reply, name) => reply.replaceAll(name, wordsOfName(name)), text);
  const theirs = [...names.map(wordsOfName), ...(isTrusted ? [] : wordsTyped(viewer, commands))];
  // A reply may say without the "@" whom it means, and begins with no command that the streamer didn't write.
  return partsFrom(said, [...theirs, ...theirs.map(word => withoutCommand(namedViewer(word)))]);
}
