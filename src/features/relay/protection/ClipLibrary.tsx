/*
 * Lets the streamer add clips by picking or dropping a file, and choose or remove those already
 * there. The clips and the work on them belong to the library object passed in; the state here
 * covers only the messages and how many tiles show. One text, whyNot, closes every way in at once:
 * it disables the add button, goes to each tile and stops a dropped file.
 */
import { Plus } from 'lucide-react';
import { type DragEvent, useState } from 'react';
import { Notice, useFileChooser } from '../../../components/controls/index.ts';
import { LogoMark } from '../../../components/motion/index.ts';
import { t } from '../../../i18n/index.ts';
import { ClipTile } from './ClipTile.tsx';
import { CLIP_FILES, type Clips } from './useClips.ts';

/**
 * With 8 clips the first 7 show, and a button brings the rest. Showing all passes undefined as the
 * end of the slice, which takes the whole list.
 */
const FIRST = 7;

interface ClipLibraryProps {
  library: Clips;
  /** The clip that viewers will get; "" for none of these. */
  current: string;
  /** When they get it. */
  shown: string;
  /** Why no clip can be chosen now, or "". */
  blocked: string;
}

/** The streamer's own clips: one press switches to another. */
export function ClipLibrary({ library, current, shown, blocked }: ClipLibraryProps) {
  const { clips, error, busy, add, choose, remove } = library;
  const [showsAll, setShowsAll] = useState(false);
  /** Whose failure is told: undefined for the newest clip, "" for none. */
  const [told, setTold] = useState<string>();
  // Ends up as "" when nothing is in the way, as busy is "" itself then. The tests against ""
  // below rely on that.
  const whyNot = blocked || (busy && t('A clip is being sent. Wait for it to finish.'));
  /** Of several that were dropped together. */
  const [onlyAdded, setOnlyAdded] = useState('');
  // Set by a drop that came at the wrong time. The notice shows whyNot as it is now, not as it was
  // at the drop.
  const [isRefused, setRefused] = useState(false);
  // Setting state during render makes React start over at once with the new value. Without this
  // line the old refusal would come back the next time something blocks, though nothing was
  // dropped. The condition keeps it from looping.
  if (isRefused && !whyNot) setRefused(false);

  function addFile(file: File) {
    // Goes back to the newest clip, so that a failure of the file now being added is told even
    // after an earlier message was closed.
    setTold(undefined);
    // The disabled button stops only clicks; a dropped file gets past it and is held back here.
    if (!whyNot) void add(file);
  }
  const chooser = useFileChooser(CLIP_FILES, addFile);
  const drop = {
    // A browser lets an element take a drop only if the default of dragover is prevented.
    onDragOver: (event: DragEvent) => event.preventDefault(),
    onDrop(event: DragEvent) {
      // Otherwise the browser may open the dropped file in place of the app.
      event.preventDefault();
      const [file, ...others] = event.dataTransfer.files;
      // Dragged text or a link brings no files, and the messages stay as they were.
      if (!file) return;
      setRefused(whyNot !== '');
      // Three files with "a.mp4" first add that one and name it in the notice. A single file, or a
      // refused drop, clears an earlier notice.
      setOnlyAdded(!whyNot && others.length > 0 ? file.name : '');
      addFile(file);
    },
  };
  const adder = (text: string, hint?: string) => (
    <button
      type="button"
      className="brb-add"
      disabled={whyNot !== ''}
      title={whyNot || undefined}
      onClick={chooser.open}
    >
      {busy === 'add' ? <LogoMark size={18} /> : <Plus size={18} aria-hidden="true" />}
      <b>{text}</b>
      {hint && <span className="sd-hint">{hint}</span>}
    </button>
  );

  const list = clips ?? [];
  // Picks the clip whose failure may be told, whether or not it has one; the places that use it
  // check failed.failed. No clip matches once told is "", which is how closing the message works.
  const failed = list.find(({ id }, at) => (told === undefined ? at === 0 : id === told));
  return (
    <section className="sd-stack">
      <div>
        <h3 className="relay-part">{t('Your clips')}</h3>
        <p className="sd-hint">
          {t('Your own BRB videos and pictures, kept on this PC so you can switch between them any time.')}
        </p>
      </div>
      {error && <Notice tone="danger">{error}</Notice>}
      {isRefused && <Notice tone="warning">{whyNot}</Notice>}
      {onlyAdded && (
        <Notice tone="warning">{t('One at a time: only {name} was added.', { name: onlyAdded })}</Notice>
      )}
      {failed?.failed && (
        <Notice
          tone="danger"
          action={
            <>
              <button type="button" className="ui-btn-secondary ui-btn-sm" onClick={() => remove(failed.id)}>
                {t('Remove it')}
              </button>
              <button
                type="button"
                className="ui-btn-ghost ui-btn-sm"
                aria-label={t('Close this message')}
                onClick={() => setTold('')}
              >
                {t('Close')}
              </button>
            </>
          }
        >
          {t("{name} couldn't be made into a BRB screen. {why}", { name: failed.name, why: failed.failed })}
        </Notice>
      )}
      {clips &&
        (list.length === 0 ? (
          <div className="brb-empty" {...drop}>
            {adder(t('Drop a video or picture here, or click to pick one'))}
          </div>
        ) : (
          <ul className="brb-clips" {...drop}>
            <li>{adder(t('Add a video or image'), t('or drop it here'))}</li>
            {list.slice(0, showsAll ? undefined : FIRST).map(clip => (
              <ClipTile
                key={clip.id}
                clip={clip}
                isCurrent={clip.id === current}
                shown={shown}
                isSending={clip.id === busy}
                isTold={failed?.failed !== undefined && clip.id === failed.id}
                blocked={whyNot}
                onUse={() => choose(clip)}
                onTell={() => setTold(clip.id)}
                onRemove={() => remove(clip.id)}
              />
            ))}
          </ul>
        ))}
      {list.length > FIRST && (
        <button type="button" className="ui-btn-ghost ui-btn-sm" onClick={() => setShowsAll(!showsAll)}>
          {showsAll ? t('Show fewer') : t('Show all {count}', { count: list.length })}
        </button>
      )}
      {chooser.input}
    </section>
  );
}
