/*
 * Edits the start and stop of one video as typed text. The text is parsed again at each render,
 * and that result decides the message below the boxes and whether Save can be pressed. Saving goes
 * through `onSave`, and the editor closes only when that answers with something truthy.
 */
import { useState } from 'react';
import { clockTime } from '#shared/clockTime.ts';
import type { VideoItemView } from '#shared/contract/video.ts';
import { Field, Form } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { parseTime, typedTime } from './trimTime.ts';

interface TrimEditorProps {
  video: VideoItemView;
  /** Answers whether it was saved. */
  onSave: (trimIn: number, trimOut: number) => Promise<unknown>;
  onClose: () => void;
}

/** Where a video starts and stops. */
export function TrimEditor({ video, onSave, onClose }: TrimEditorProps) {
  const { trimIn, trimOut, seconds } = video;
  // The saved times only fill the boxes when the editor opens. A newer `video` that arrives later
  // doesn't overwrite what is being typed.
  const [start, setStart] = useState(typedTime(trimIn));
  const [stop, setStop] = useState(typedTime(trimOut));
  const [from, to] = [parseTime(start), parseTime(stop)];
  // Compared with null and not tested for falsy, because 0 is a valid time: "Play all of it" saves
  // 0 and 0.
  const isUnread = from === null || to === null;
  const length = clockTime(seconds * 1000);

  // Refused, it stays open: the reason is told, and nothing typed is lost.
  const save = async (first: number, last: number) => (await onSave(first, last)) && onClose();
  function submit() {
    // The test also narrows `from` and `to` to numbers for `save`.
    if (!isUnread) void save(from, to);
  }
  // A function that returns elements, and not a component. A component declared in here would be a
  // new type at each render, so React would mount the input again and the focus would be lost with
  // each key.
  const box = (label: string, value: string, onChange: (text: string) => void, placeholder: string) => (
    <Field label={label}>
      <input
        className="ui-input"
        placeholder={placeholder}
        value={value}
        onChange={({ target }) => onChange(target.value)}
      />
    </Field>
  );
  return (
    <Form className="sd-well sd-list video-trim" onSubmit={submit}>
      <div className="video-trim-boxes">
        {box(t('Start at'), start, setStart, '0:00')}
        {box(t('Stop at'), stop, setStop, length)}
        <button type="submit" className="ui-btn ui-btn-sm" disabled={isUnread}>
          {t('Save')}
        </button>
        {(trimIn > 0 || trimOut > 0) && (
          <button type="button" className="ui-btn-secondary ui-btn-sm" onClick={() => save(0, 0)}>
            {t('Play all of it')}
          </button>
        )}
        <button type="button" className="ui-btn-ghost ui-btn-sm" onClick={onClose}>
          {t('Cancel')}
        </button>
      </div>
      <p
        className="relay-tone"
        data-tone={isUnread ? 'danger' : 'muted'}
        role={isUnread ? 'alert' : undefined}
      >
        {isUnread
          ? t('Type a time like 1:30 or 1:02:00.')
          : t(
              'The video is {length} long. Leave Stop at empty to play to the end. A start lands up to a couple of seconds early.',
              { length },
            )}
      </p>
    </Form>
  );
}
