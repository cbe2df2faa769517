/*
 * Shows the saved destinations as rows and swaps the one being edited for its form. A single id
 * says which form is open, so there is at most one, and an empty string means none. Focus follows
 * the swap both ways: into the form when it opens, back to the row when it closes.
 */
import { useEffect, useRef, useState } from 'react';
import type { RelayDestinationStatus } from '#shared/contract/relay.ts';
import type { RelayState } from '../state/useRelay.ts';
import { DestinationEditor } from './DestinationEditor.tsx';
import { DestinationRow } from './DestinationRow.tsx';
import { useSaveDestination } from './useSaveDestination.ts';

/**
 * A component of its own because the save hook can't be called inside the `map` below. `onDone`
 * closes the form for Cancel and is handed to the save hook too.
 */
function EditedDestination({ relay, destination, onDone }: EditedProps) {
  const saving = useSaveDestination(relay, onDone);
  const box = useRef<HTMLLIElement>(null);
  // The pressed button is gone, and the keyboard goes on in the form.
  useEffect(() => box.current?.querySelector('input')?.focus(), []);
  return (
    <li ref={box} className="sd-well">
      <DestinationEditor relay={relay} initial={destination} saving={saving} onCancel={onDone} />
    </li>
  );
}
interface EditedProps {
  relay: RelayState;
  destination: RelayDestinationStatus;
  onDone: () => void;
}

interface DestinationListProps {
  relay: RelayState;
  destinations: readonly RelayDestinationStatus[];
}

/** One line for each platform account; the one that is edited makes room for its form. */
export function DestinationList({ relay, destinations }: DestinationListProps) {
  const [edited, setEdited] = useState('');
  const list = useRef<HTMLUListElement>(null);
  const last = useRef('');
  // Runs after the rows are drawn. Opening "a" only stores "a" in `last`; closing it finds
  // `edited` empty and `last` still "a", so focus goes to the element marked `data-edits="a"`,
  // which is back by then. Going straight from "a" to "b" skips this, as the new form takes the
  // focus itself.
  useEffect(() => {
    if (!edited && last.current) {
      list.current?.querySelector<HTMLElement>(`[data-edits="${last.current}"]`)?.focus();
    }
    // Has to come after the check above, which needs the id from before the change.
    last.current = edited;
  }, [edited]);
  return (
    <ul ref={list} className="sd-list">
      {destinations.map(destination =>
        destination.id === edited ? (
          <EditedDestination
            key={destination.id}
            relay={relay}
            destination={destination}
            onDone={() => setEdited('')}
          />
        ) : (
          <DestinationRow
            key={destination.id}
            relay={relay}
            destination={destination}
            onEdit={() => setEdited(destination.id)}
          />
        ),
      )}
    </ul>
  );
}
