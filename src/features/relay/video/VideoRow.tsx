/*
 * Draws one video of the library with its status and its actions. The row keeps only which of its
 * two editors is open; ticking, moving, renaming, trimming and removing go to the `library` object
 * by the video's id. `videoStatusLine` supplies the text, and also whether there is a progress bar
 * and an error. A video in the running stream can't be trimmed or removed, though it can still be
 * renamed and moved.
 */
import { ArrowDown, ArrowUp, Film, Music, Pencil, Scissors } from 'lucide-react';
import { type KeyboardEvent, useState } from 'react';
import type { VideoItemView } from '#shared/contract/video.ts';
import { Checkbox, DeleteButton, IconButton } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { ProgressBar } from '../ProgressBar.tsx';
import { videoStatusLine } from './statusLine.ts';
import { TrimEditor } from './TrimEditor.tsx';
import type { Library } from './useLibrary.ts';

interface NameBoxProps {
  name: string;
  onSave: (name: string) => void;
  onClose: () => void;
}

/**
 * Works on its own copy of the name. Enter or leaving the box saves it, and Escape closes without
 * a call to `save`.
 */
function NameBox({ name, onSave, onClose }: NameBoxProps) {
  const [typed, setTyped] = useState(name);
  function save() {
    const next = typed.trim();
    // An empty or unchanged name isn't sent: " Intro " trims to "Intro", and if that is the name
    // already, the box just closes. It closes in any case, without waiting to hear how the rename
    // went.
    if (next && next !== name) onSave(next);
    onClose();
  }
  function onKeyDown({ key, nativeEvent }: KeyboardEvent) {
    if (key === 'Escape') onClose();
    // While a word is being composed, as in Japanese input, Enter confirms that word and must not
    // save the name half typed.
    if (key === 'Enter' && !nativeEvent.isComposing) save();
  }
  return (
    <input
      className="ui-input"
      // biome-ignore lint/a11y/noAutofocus: the button that opened it has done its work.
      autoFocus
      maxLength={120}
      aria-label={t('Video name')}
      value={typed}
      onChange={({ target }) => setTyped(target.value)}
      onBlur={save}
      onKeyDown={onKeyDown}
    />
  );
}

interface VideoRowProps {
  video: VideoItemView;
  library: Library;
  isFirst: boolean;
  isLast: boolean;
  /** It is in the stream that plays. */
  isPlaying: boolean;
}

/**
 * Playing is tested first, because a video in the stream can be ready too and would then be
 * offered a trim that its button doesn't allow.
 */
function trimTitle(isPlaying: boolean, isReady: boolean) {
  if (isPlaying) return t("It's in the stream that's playing. Trim it after the stream.");
  return isReady ? t('Trim: choose where it starts and stops') : t("Trim it once it's ready");
}

/** One video of the library. */
export function VideoRow({ video, library, isFirst, isLast, isPlaying }: VideoRowProps) {
  const { id, name, audio, ready, sourceMissing } = video;
  // One value for both editors, so opening one closes the other.
  const [open, setOpen] = useState<'name' | 'trim' | null>(null);
  const isTicked = library.isTicked(id);
  // `progress` is compared with undefined further down, so a job at 0 still gets its empty bar.
  // `isError` makes the text an alert and offers Retry, except when the source file is missing, as
  // there is nothing left to make the video from.
  const { text, tone, progress, isError } = videoStatusLine(video);
  // Guards the open editor as well as its button. If the stream takes this video in meanwhile, the
  // editor goes away with what was typed. `open` stays at 'trim', so it comes back with the saved
  // times once trimming is possible again.
  const canTrim = ready && !isPlaying;
  const Sign = audio ? Music : Film;
  const close = () => setOpen(null);

  /** Not really disabled: a video that arrives at an end would take the keyboard's place with it. */
  const mover = (by: -1 | 1, title: string, isAtEnd: boolean) => (
    <IconButton
      small
      icon={by < 0 ? ArrowUp : ArrowDown}
      title={title}
      ariaLabel={`${title}: ${name}`}
      aria-disabled={isAtEnd || undefined}
      onClick={() => library.move(id, by)}
    />
  );
  // `|| undefined` leaves the attribute out for a ticked video. React would write false as
  // `data-out="false"`, which a `[data-out]` selector still matches.
  return (
    <li className="video-item">
      <div className="video-row" data-out={!isTicked || undefined}>
        <Checkbox
          checked={isTicked}
          title={isTicked ? t('Leave this video out') : t('Stream this video')}
          aria-label={name}
          onChange={({ target }) => library.tick(id, target.checked)}
        />
        <Sign size={18} aria-hidden="true" />
        <div>
          {open === 'name' ? (
            <NameBox name={name} onSave={next => library.rename(id, next)} onClose={close} />
          ) : (
            <b>{name}</b>
          )}
          <span className="relay-tone" data-tone={tone} role={isError ? 'alert' : undefined}>
            {text}
          </span>
          {progress !== undefined && <ProgressBar value={progress} label={name} />}
        </div>
        <div className="video-actions">
          {isError && !sourceMissing && (
            <button
              type="button"
              className="ui-btn-secondary ui-btn-sm"
              title={t('Try getting it ready again')}
              onClick={() => library.retry(id)}
            >
              {t('Retry')}
            </button>
          )}
          <IconButton
            small
            icon={Pencil}
            title={t('Rename')}
            ariaLabel={`${t('Rename')}: ${name}`}
            onClick={() => setOpen('name')}
          />
          <IconButton
            small
            icon={Scissors}
            title={trimTitle(isPlaying, ready)}
            ariaLabel={`${t('Trim')}: ${name}`}
            aria-expanded={open === 'trim'}
            disabled={!canTrim}
            onClick={() => setOpen(open === 'trim' ? null : 'trim')}
          />
          {mover(-1, t('Move up'), isFirst)}
          {mover(1, t('Move down'), isLast)}
          <DeleteButton
            small
            title={
              isPlaying ? t("It's in the stream that's playing. End the stream to remove it") : t('Remove')
            }
            ariaLabel={`${t('Remove')}: ${name}`}
            confirmTitle={t('Click again to remove')}
            disabled={isPlaying}
            onConfirm={() => library.remove(id)}
          />
        </div>
      </div>
      {open === 'trim' && canTrim && (
        <TrimEditor
          video={video}
          onSave={(trimIn, trimOut) => library.trim(id, trimIn, trimOut)}
          onClose={close}
        />
      )}
    </li>
  );
}
