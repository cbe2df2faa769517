import { createContext, useContext } from 'react';

/** Id of the element that names the controls around which a field stands. */
export const FieldLabelContext = createContext<string | undefined>(undefined);

/** The accessible name of a control: its own, else the label of the field around it. */
export function useControlName(ariaLabel?: string) {
  const label = useContext(FieldLabelContext);
  return ariaLabel ? { 'aria-label': ariaLabel } : { 'aria-labelledby': label };
}
