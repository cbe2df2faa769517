import {
  Children,
  cloneElement,
  createContext,
  type HTMLAttributes,
  type InputHTMLAttributes,
  isValidElement,
  type ReactNode,
  useContext,
  useId,
} from 'react';

/** Id of the element that names the controls around which a field stands. */
export const FieldLabelContext = createContext<string | undefined>(undefined);

/** The accessible name of a control: its own, else the label of the field around it, else the last resort. */
export function useControlName(ariaLabel?: string, otherwise?: string) {
  const label = useContext(FieldLabelContext);
  return ariaLabel || !label ? { 'aria-label': ariaLabel || otherwise } : { 'aria-labelledby': label };
}

/** Also counts what isn't drawn right now: a field must not change its shape when a second child appears. */
const onlyChild = (children: ReactNode) =>
  Children.count(children) === 1 ? Children.toArray(children)[0] : null;

/** A label and what it names: one plain input by its id, the kit's own controls by their context. */
export function useLabel(
  text: ReactNode,
  look: Pick<HTMLAttributes<HTMLElement>, 'className' | 'style'>,
  children: ReactNode,
) {
  const id = useId();
  const only = onlyChild(children);
  if (
    isValidElement<InputHTMLAttributes<HTMLInputElement>>(only) &&
    (only.type === 'input' || only.type === 'textarea')
  ) {
    const inputId = only.props.id ?? id;
    return {
      label: (
        <label htmlFor={inputId} {...look}>
          {text}
        </label>
      ),
      control: cloneElement(only, { id: inputId }),
    };
  }
  return {
    label: (
      <span id={id} {...look}>
        {text}
      </span>
    ),
    control: <FieldLabelContext value={id}>{children}</FieldLabelContext>,
  };
}
