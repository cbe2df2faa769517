import { createContext, useContext } from 'react';
import { lookFields } from './lookFields.tsx';

interface Edited<Look> {
  section: Look;
  change: (fields: Partial<Look>) => void;
}

/** For a look whose cards are many: they find it, and the controls for its values, wherever it is kept. */
export function editedLook<Look extends object>() {
  const Context = createContext<Edited<Look> | null>(null);
  return {
    Edited: Context.Provider,
    useEdited() {
      const edited = useContext(Context)!;
      return { ...edited, ...lookFields(edited.section, edited.change) };
    },
  };
}
