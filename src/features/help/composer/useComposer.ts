import {
  type ClipboardEvent,
  type DragEvent,
  type KeyboardEvent,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { formatNumber, t } from '../../../i18n/index.ts';
import { toast } from '../../../services/toast.ts';
import { useLatest } from '../../../services/useLatest.ts';
import type { HelpFile } from '../messages/types.ts';
import { applyFormatting, type Format, MAX_MESSAGE_CHARS } from './formatting.ts';
import { fileName, uploadAttachment } from './uploadAttachment.ts';

const MAX_FILES = 5;
export const MAX_FILE_MB = 50;
const MAX_BYTES = MAX_FILE_MB * 1024 * 1024;
/** From here on, the letters that are left are counted. */
const TELL_FROM = 3600;

/** A file that goes with the message, once it is uploaded. */
export interface Chip {
  key: string;
  name: string;
  bytes: number;
  file?: HelpFile;
}

/** A text that is put into the box: each new number does it once. */
export interface Seed {
  text: string;
  n: number;
}

export interface ComposerOptions {
  /** A failure's message is shown. */
  onSend: (text: string, files: string[], extra?: object) => Promise<unknown>;
  /** A path of the service's API. */
  uploadUrl: string;
  /** Takes the focus at once, unless that would open a keyboard on the screen. */
  focus?: boolean;
  seed?: Seed;
  /** What was typed and not sent waits under this name until the box is there again. */
  draft?: string;
}

const drafts = new Map<string, string>();

/** What both message boxes of the help chat do: type, attach and send. */
export function useComposer({ onSend, uploadUrl, focus = false, seed, draft = '' }: ComposerOptions) {
  const [text, setText] = useState(() => drafts.get(draft) ?? '');
  const [chips, setChips] = useState<readonly Chip[]>([]);
  const [error, setError] = useState('');
  const [isSending, setSending] = useState(false);
  const [isOver, setOver] = useState(false);
  const box = useRef<HTMLTextAreaElement>(null);
  const latest = useLatest(text);

  useEffect(() => {
    if (focus && matchMedia('(pointer: fine)').matches) box.current?.focus({ preventScroll: true });
  }, [focus]);
  useEffect(() => {
    if (draft) drafts.set(draft, text);
  }, [draft, text]);
  const seeded = useRef(0);
  useLayoutEffect(() => {
    if (!seed || seed.n === seeded.current) return;
    seeded.current = seed.n;
    setText(seed.text);
    box.current?.focus();
  }, [seed]);

  async function upload(chip: Chip, file: File) {
    try {
      const sent = await uploadAttachment(uploadUrl, file);
      setChips(now => now.map(one => (one.key === chip.key ? { ...one, file: sent } : one)));
    } catch (failure) {
      setChips(now => now.filter(({ key }) => key !== chip.key));
      setError((failure as Error).message);
    }
  }

  function attachFiles(files: readonly (File | null)[]) {
    const found = files.filter(file => file !== null);
    if (found.length === 0) return;
    const room = MAX_FILES - chips.length;
    let problem = found.length > room ? t('{max} files a message at most.', { max: MAX_FILES }) : '';
    const added: Chip[] = [];
    for (const file of found.slice(0, room)) {
      const name = fileName(file);
      if (file.size > MAX_BYTES) {
        problem = t('{name} is too big: {max} MB at most.', { name, max: MAX_FILE_MB });
        continue;
      }
      const chip = { key: crypto.randomUUID(), name, bytes: file.size };
      added.push(chip);
      void upload(chip, file);
    }
    setError(problem);
    setChips(now => [...now, ...added]);
  }

  const isUploading = chips.some(({ file }) => !file);
  const canSend = !isSending && !isUploading && (text.trim() !== '' || chips.length > 0);

  async function send(extra?: object) {
    if (!canSend) return;
    setSending(true);
    setError('');
    const sent = new Set(chips.map(({ key }) => key));
    // Whoever closes the chat and opens it again meanwhile would send it twice.
    drafts.delete(draft);
    try {
      await onSend(
        text,
        chips.flatMap(({ file }) => (file ? [file.id] : [])),
        extra,
      );
      drafts.delete(draft);
      // What was typed and attached meanwhile is the next message.
      setText(now => (now.startsWith(text) ? now.slice(text.length).trimStart() : now));
      setChips(now => now.filter(({ key }) => !sent.has(key)));
    } catch (failure) {
      if (draft) drafts.set(draft, latest.current);
      const reason = (failure as Error).message;
      // Whoever has closed the chat meanwhile takes it for sent.
      if (!box.current) toast.error(t("Your message wasn't sent: {error}", { error: reason }));
      setError(reason);
    }
    setSending(false);
  }

  /** As if it was typed: the browser can take it back. */
  function format(kind: Format) {
    const area = box.current;
    if (!area) return;
    const { value, selectionStart: start, selectionEnd: end } = area;
    const next = applyFormatting({ text: value, start, end }, kind);
    area.focus();
    if (!next) return;
    area.select();
    document.execCommand('insertText', false, next.text);
    area.setSelectionRange(next.start, next.end);
  }

  /** Answers whether the key was one of the formatting keys. */
  function onFormatKey(event: KeyboardEvent) {
    const kind = ({ b: 'bold', i: 'slanted' } as const)[event.key.toLowerCase()];
    if (!kind || event.shiftKey || event.altKey || !(event.ctrlKey || event.metaKey)) return false;
    event.preventDefault();
    format(kind);
    return true;
  }

  const room = {
    onDragOver(event: DragEvent) {
      if (!event.dataTransfer.types.includes('Files')) return;
      event.preventDefault();
      setOver(true);
    },
    onDragLeave(event: DragEvent) {
      if (!event.currentTarget.contains(event.relatedTarget as Node | null)) setOver(false);
    },
    onDrop(event: DragEvent) {
      setOver(false);
      if (event.dataTransfer.files.length === 0) return;
      event.preventDefault();
      attachFiles([...event.dataTransfer.files]);
    },
    onPaste(event: ClipboardEvent) {
      if (event.clipboardData.files.length === 0) return;
      event.preventDefault();
      attachFiles([...event.clipboardData.files]);
    },
    'data-over': isOver || undefined,
  };

  return {
    box,
    text,
    setText,
    chips,
    remove: (key: string) => setChips(now => now.filter(chip => chip.key !== key)),
    attachFiles,
    isFull: chips.length >= MAX_FILES,
    error,
    isSending,
    isUploading,
    canSend,
    send,
    format,
    onFormatKey,
    /** What becomes few; empty while there is enough. */
    charsLeft:
      text.length > TELL_FROM
        ? t('{count} characters left', { count: formatNumber(MAX_MESSAGE_CHARS - text.length) })
        : '',
    /** For the element that files are dropped on. */
    room,
  };
}
export type Composer = ReturnType<typeof useComposer>;
