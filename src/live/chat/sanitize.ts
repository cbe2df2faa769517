import { isList, isNumber, isObject, isSwitch, isText, type Members } from '#shared/settings/rules.ts';

const TEXTS = [
  'user',
  'userName',
  'uniqueId',
  'text',
  'value',
  'giftName',
  'rewardTitle',
  'platform',
  'role',
  'sourceChannelName',
];
const LISTS = ['badges', 'fragments'];
const ADDRESSES = ['avatarUrl', 'giftImageUrl', 'profileUrl', 'src'];

const asText = (value: unknown) => (isNumber(value) || isSwitch(value) ? String(value) : '');

/**
 * A chat record that can be drawn whatever a platform sent: one odd field would otherwise break the whole page. No
 * field is dropped and nothing is shortened.
 */
export function sanitizeChatItem<Item>(item: Item): Item {
  if (!isObject(item)) return item;
  const clean: Members = { ...item };
  const mend = (
    fields: readonly string[],
    isFine: (value: unknown) => boolean,
    mended: (name: string) => unknown,
  ) => {
    for (const name of fields)
      if (clean[name] !== undefined && !isFine(clean[name])) clean[name] = mended(name);
  };
  mend(TEXTS, isText, name => asText(clean[name]) || (name === 'user' ? 'anon' : ''));
  mend(LISTS, isList, () => []);
  if (isList(clean.fragments)) {
    clean.fragments = clean.fragments
      .filter(isObject)
      .map(part => (isText(part.text) ? part : { ...part, text: asText(part.text) }));
  }
  mend(ADDRESSES, isText, () => null);
  return clean as Item;
}
