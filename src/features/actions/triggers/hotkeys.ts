const OWN_NAMES: Readonly<Record<string, string>> = {
  Enter: 'Return',
  NumpadEnter: 'Return',
  ArrowUp: 'Up',
  ArrowDown: 'Down',
  ArrowLeft: 'Left',
  ArrowRight: 'Right',
  Minus: '-',
  Equal: '=',
  BracketLeft: '[',
  BracketRight: ']',
  Backslash: '\\',
  Semicolon: ';',
  Quote: "'",
  Comma: ',',
  Period: '.',
  Slash: '/',
  Backquote: '`',
  NumpadAdd: 'numadd',
  NumpadSubtract: 'numsub',
  NumpadMultiply: 'nummult',
  NumpadDivide: 'numdiv',
  NumpadDecimal: 'numdec',
  ScrollLock: 'Scrolllock',
  CapsLock: 'Capslock',
  NumLock: 'Numlock',
  MediaTrackNext: 'MediaNextTrack',
  MediaTrackPrevious: 'MediaPreviousTrack',
  AudioVolumeUp: 'VolumeUp',
  AudioVolumeDown: 'VolumeDown',
  AudioVolumeMute: 'VolumeMute',
};
const SAME_NAME = new Set([
  ...['Space', 'Tab', 'Backspace', 'Delete', 'Insert', 'Home', 'End', 'PageUp', 'PageDown'],
  ...['PrintScreen', 'MediaPlayPause', 'MediaStop'],
]);

/** The letter on each key of the streamer's keyboard, by the key's code. */
export type Layout = Pick<ReadonlyMap<string, string>, 'get'>;

function keyName(code: string, layout?: Layout): string {
  const [, letter] = /^Key([A-Z])$/.exec(code) ?? [];
  if (letter) {
    const printed = layout?.get(code) ?? '';
    // A Greek or Cyrillic keyboard registers the Latin letter of the place.
    return /^[a-z]$/i.test(printed) ? printed.toUpperCase() : letter;
  }
  const [, digit] = /^Digit(\d)$/.exec(code) ?? [];
  if (digit) return digit;
  const [, pad] = /^Numpad(\d)$/.exec(code) ?? [];
  if (pad) return `num${pad}`;
  if (/^F([1-9]|1\d|2[0-4])$/.test(code) || SAME_NAME.has(code)) return code;
  return OWN_NAMES[code] ?? '';
}

type Press = Pick<KeyboardEvent, 'code' | 'ctrlKey' | 'altKey' | 'shiftKey' | 'metaKey'>;

/** The shortcut that was pressed, as it is registered; empty while only Ctrl and its like are down. */
export function hotkeyOf({ code, ctrlKey, altKey, shiftKey, metaKey }: Press, layout?: Layout): string {
  const key = keyName(code, layout);
  if (!key) return '';
  const held = [ctrlKey && 'Ctrl', altKey && 'Alt', shiftKey && 'Shift', metaKey && 'Super'];
  return [...held, key].filter(Boolean).join('+');
}

const SHOWN: Readonly<Record<string, string>> = {
  CommandOrControl: 'Ctrl',
  CmdOrCtrl: 'Ctrl',
  Control: 'Ctrl',
  Command: 'Cmd',
  Super: 'Win',
  Return: 'Enter',
};

/** Its keys as they are called on a keyboard. */
export const hotkeyParts = (hotkey: string): string[] =>
  hotkey
    .split('+')
    .map(part => part.trim())
    .filter(Boolean)
    .map(part => SHOWN[part] ?? part);
