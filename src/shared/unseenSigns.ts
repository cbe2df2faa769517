/** Letters of these scripts change with their neighbours, or run from right to left: signs between them say how. */
const GUIDED = String.raw`[\u0590-\u109f\u1780-\u18af\u1900-\u1aaf\u1b00-\u1cff\ua800-\uabff\ufb1d-\ufdff\ufe70-\ufefe]`;

/** Unseen signs that writing needs: they hold an emoji together, choose its look, or guide such letters. */
const NEEDED = [
  String.raw`(?<=[\p{Extended_Pictographic}\p{Emoji_Modifier}]\uFE0F?)\u200D`,
  String.raw`(?<=[\p{Extended_Pictographic}\p{Script=Han}])[\uFE00-\uFE0F\u{E0100}-\u{E01EF}]`,
  String.raw`\uFE0F(?=\u20E3)`,
  String.raw`(?<=\u{1F3F4}[\u{E0020}-\u{E007F}]*)[\u{E0020}-\u{E007F}]`,
  `(?<=${GUIDED})[\\u061C\\u180B-\\u180F\\u200C-\\u200F]`,
].join('|');
const UNSEEN = new RegExp(String.raw`(${NEEDED})|\p{Default_Ignorable_Code_Point}`, 'gu');
/** Letters have fewer marks in every language that is typed. With more, one line runs up over the whole overlay. */
const PILED_UP = /(\p{Mn}{4})\p{Mn}+/gu;
/** Each is as wide as a word or a whole line: a hundred of them push all other chat off the screen. */
const GIANT = String.raw`\u0BF5\u2E3A\u2E3B\uA9C5\uFDFD\u{12031}\u{12219}\u{1242B}`;
const MORE_GIANTS = new RegExp(`(?<=(?:[${GIANT}][^${GIANT}]*){3})[${GIANT}]`, 'gu');

/**
 * The text as people see it. Chat programs add a sign that nobody sees, so that a repeated line passes as new, and
 * viewers hide bad words with one: a line is judged and compared without them.
 */
export const withoutUnseen = (text: string) =>
  text
    .replace(UNSEEN, (_, needed = '') => needed)
    .replace(PILED_UP, '$1')
    .replace(MORE_GIANTS, '');
