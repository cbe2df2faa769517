import { expect, test } from 'vitest';
import { type Inline, parseInline, parseMarkup, plainText } from './parse.ts';

const bold = (text: string) => ({ look: 'bold', text });
const slanted = (text: string) => ({ look: 'slanted', text });
const link = (text: string, address = text) => ({ look: 'link', text, address });

test.each([
  ['a **big** *word*', ['a ', bold('big'), ' ', slanted('word')]],
  ['2*3*4 ** x', ['2*3*4 ** x']],
  ['[**this**](https://a.test/b) now', [link('**this**', 'https://a.test/b'), ' now']],
  ['see https://a.test/b).', ['see ', link('https://a.test/b'), ').']],
  ['https://a', ['https://a']],
  ['[click](javascript:alert(1))', ['[click](javascript:alert(1))']],
])('%s', (line, parts) => expect(parseInline(line)).toEqual(parts as Inline[]));

test('a preview has the words alone', () => {
  const text = 'Open the **Alerts** page,\n*then* see [the guide](https://a.test/b). 2*3';
  expect(plainText(text)).toBe('Open the Alerts page,\nthen see the guide. 2*3');
});

test('lines join into paragraphs and lists', () => {
  const shape = parseMarkup(
    'One\nThe guide: https://a.test/b\n- x\n  • y\n3) a\n7. The guide: https://a.test/b\n\n\n\nTwo\n \nThree',
  ).map(block => ('items' in block ? [block.kind, block.items] : block.lines));
  const guide = link('The guide', 'https://a.test/b');
  expect(shape).toEqual([
    [['One'], [guide]],
    ['bullets', [['x'], ['y']]],
    ['numbers', [['a'], ['The guide: ', link('https://a.test/b')]]],
    [['Two']],
    [['Three']],
  ]);
});
