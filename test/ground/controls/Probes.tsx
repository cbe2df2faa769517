/*
 * Shows what each control reports, next to the control itself. Probe gives its child a report
 * function and writes every reported value, in order, into an output. Probes holds the current
 * values of most controls and joins setter and report through both, so a control gets its new
 * value back and the report is recorded in the same go. Cards and Items show behaviour over time
 * instead and report nothing.
 */
import { type ReactNode, useState } from 'react';
import {
  ComboInput,
  ConfirmButton,
  CopyButton,
  DateTimePicker,
  DurationInput,
  Field,
  ImagePicker,
  NumberBox,
  PlatformTogglePills,
  SecretInput,
  SegmentedControl,
  SliderField,
  TagListInput,
  TokenInput,
  useOpenCards,
} from '../../../src/components/controls/index.ts';
import { GROUPS, TOKENS } from './States.tsx';

type Report = (value: unknown) => void;

/** A control with every value that it reported written beside it. */
function Probe({ name, children }: { name: string; children: (report: Report) => ReactNode }) {
  // Grows with each report and is never cleared, so a control that reports twice for one action
  // shows it.
  const [reports, setReports] = useState<string[]>([]);
  // JSON keeps types apart in the output: the text "10" appears with quotes, the number 10
  // without. The list is extended through an updater, so two reports in a row both arrive.
  return (
    <section aria-label={name} className="line" style={{ minHeight: 44 }}>
      {children(value => setReports(list => [...list, JSON.stringify(value)]))}
      <output>{reports.join(' ')}</output>
    </section>
  );
}

const late = (ms: number) => new Promise(resolve => setTimeout(resolve, ms));

/** Answers short texts last, as a service under load does. */
async function search(text: string) {
  // Typing "ab" and then "abc" at once brings the answer for "abc" after 100 ms and the one for
  // "ab" after 900. A field that shows whatever came last would end up with the older names.
  await late(text.length < 3 ? 900 : 100);
  return [{ name: `${text} one` }, { name: `${text} two` }];
}

function Cards() {
  const [cards, setCards] = useState([{ id: 'first' }]);
  const { isOpen, toggle, markAdding } = useOpenCards(cards);
  return (
    <>
      {cards.map(({ id }) => (
        <button
          key={id}
          type="button"
          className="ui-btn-ghost"
          aria-pressed={isOpen(id)}
          onClick={() => toggle(id)}
        >
          {id}
        </button>
      ))}
      <button
        type="button"
        className="ui-btn-secondary"
        onClick={() => {
          // Called before the list grows, so the hook knows of the adding by the time it is handed
          // the longer list.
          markAdding();
          // The first one added is "card 2". No card is ever removed, so counting on gives fresh
          // ids.
          setCards([...cards, { id: `card ${cards.length + 1}` }]);
        }}
      >
        Add card
      </button>
    </>
  );
}

/** Each works for a moment; all but the first then go with their item. */
function Items() {
  const [items, setItems] = useState(['one', 'two', 'three']);
  const [busy, setBusy] = useState('');
  const [done, setDone] = useState('');
  return (
    <div className="sd-list">
      {items.map(item => (
        <div key={item}>
          <button
            type="button"
            disabled={busy === item}
            onClick={async () => {
              setBusy(item);
              // Long enough for the button to be disabled and come back, or to vanish while it was
              // the one in use.
              await late(50);
              setBusy('');
              // "one" stays and reads "one again"; its key is unchanged, so it remains the same
              // button. The others are filtered out of the current list, not the one from before
              // the wait, so an item removed meanwhile doesn't return.
              if (item === 'one') setDone(' again');
              else setItems(all => all.filter(one => one !== item));
            }}
          >
            {item}
            {item === 'one' && done}
          </button>
        </div>
      ))}
    </div>
  );
}

export function Probes() {
  // Kept as text, as the input reports it. Two steps of 0.25 lead from 9.5 to the limit of 10.
  const [number, setNumber] = useState('9.5');
  const [slid, setSlid] = useState(50);
  // Months count from 0, so 5 is June: the 12th at 20:15 local time. The earliest allowed is 9:00
  // that day.
  const [at, setAt] = useState<number | null>(new Date(2030, 5, 12, 20, 15).getTime());
  // A full day, which is also the limit given below.
  const [minutes, setMinutes] = useState(1440);
  const [tags, setTags] = useState('a, b\nc');
  const [image, setImage] = useState('');
  const [size, setSize] = useState('c');
  const [template, setTemplate] = useState('');
  const [group, setGroup] = useState('');
  const [secret, setSecret] = useState('•••••••• saved');
  // The setters take different types, and a parameter of type never lets them all be passed. The
  // casts serve the type checker alone; at run time the value goes on unchanged.
  const both = (set: (value: never) => void, report: Report) => (value: unknown) => {
    set(value as never);
    report(value);
  };
  // The platforms have a fixed value and report straight away, so their pills don't follow a
  // press. Items, Cards and the copy button take no report, and their outputs stay empty.
  return (
    <section>
      <h2>What controls report</h2>
      <Probe name="number">
        {report => (
          <NumberBox
            aria-label="Number"
            value={number}
            min={0}
            max={10}
            step={0.25}
            onChange={({ target }) => both(setNumber, report)(target.value)}
          />
        )}
      </Probe>
      <Probe name="deferred slider">
        {report => (
          <SliderField
            deferred
            label="Slider"
            value={slid}
            min={0}
            max={100}
            onChange={both(setSlid, report)}
          />
        )}
      </Probe>
      <Probe name="duration">
        {report => (
          <Field label="Pause">
            <DurationInput minutes={minutes} max={1440} onChange={both(setMinutes, report)} />
          </Field>
        )}
      </Probe>
      <Probe name="date">
        {report => (
          <DateTimePicker
            value={at}
            min={new Date(2030, 5, 12, 9).getTime()}
            onChange={both(setAt, report)}
          />
        )}
      </Probe>
      <Probe name="tags">
        {report => (
          <TagListInput
            label="Tags"
            format="string"
            value={tags}
            search={search}
            onChange={both(setTags, report)}
          />
        )}
      </Probe>
      <Probe name="items">{() => <Items />}</Probe>
      <Probe name="image">{report => <ImagePicker value={image} onChange={both(setImage, report)} />}</Probe>
      <Probe name="segments">
        {report => (
          <SegmentedControl
            ariaLabel="Letter"
            value={size}
            options={['a', 'b', 'c'].map(value => ({ value, label: value }))}
            onChange={both(setSize, report)}
          />
        )}
      </Probe>
      <Probe name="confirm">
        {report => (
          <ConfirmButton className="ui-btn-secondary" title="Delete" onConfirm={() => report('confirmed')}>
            Delete
          </ConfirmButton>
        )}
      </Probe>
      <Probe name="tokens">
        {report => (
          <TokenInput
            ariaLabel="Text"
            tokens={TOKENS}
            value={template}
            onChange={both(setTemplate, report)}
          />
        )}
      </Probe>
      <Probe name="combo">
        {report => (
          <ComboInput ariaLabel="Group" options={GROUPS} value={group} onChange={both(setGroup, report)} />
        )}
      </Probe>
      <Probe name="secret">
        {report => <SecretInput ariaLabel="Key" saved={secret} onSave={both(setSecret, report)} />}
      </Probe>
      <Probe name="platforms">
        {report => (
          <PlatformTogglePills
            keys={['twitch', 'kick']}
            disabledKeys={['kick']}
            value={{ kick: true }}
            onChange={report}
          />
        )}
      </Probe>
      <Probe name="copy">{() => <CopyButton value="copied text" />}</Probe>
      <Probe name="cards">{() => <Cards />}</Probe>
    </section>
  );
}
