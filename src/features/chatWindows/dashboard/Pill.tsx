import { Check } from 'lucide-react';
import { createContext, type ReactNode, useContext, useId } from 'react';
import { useAppWindow } from '../../../live/index.tsx';

/** The control that was pressed last, and worked. */
export const Pressed = createContext<readonly [string, (id: string) => void]>(['', () => {}]);

interface PillProps {
  label: string;
  /** Whether it is on; nothing for one that only does something. */
  on?: boolean;
  isDangerous?: boolean;
  disabled?: boolean;
  title?: string;
  /** Answers nothing, null or false when it failed, of which the streamer has been told. */
  onPress: () => Promise<unknown>;
}

/** A button that says for a moment that it worked. */
export function Pill({ label, on, isDangerous, disabled, title = label, onPress }: PillProps) {
  const [pressed, setPressed] = useContext(Pressed);
  const id = useId();
  const isDone = pressed === id;
  return (
    <button
      type="button"
      className="dashboard-pill"
      title={title}
      aria-pressed={on}
      data-danger={isDangerous || undefined}
      data-done={isDone || undefined}
      disabled={disabled}
      onClick={async () => {
        if (await onPress()) setPressed(id);
      }}
    >
      {isDone && <Check size={13} aria-hidden="true" />}
      {label}
    </button>
  );
}

/** For pills that change a setting: true once it is saved. */
export function useSave() {
  const page = useAppWindow();
  return (change: (window: typeof page) => void) => {
    change(page);
    return page.saved();
  };
}

interface CardProps {
  title: string;
  children: ReactNode;
}

export const Card = ({ title, children }: CardProps) => (
  <section className="dashboard-card">
    <h2>{title}</h2>
    {children}
  </section>
);

export const Pills = ({ title, children }: { title?: string; children: ReactNode }) => (
  <>
    {title && <h3>{title}</h3>}
    <div className="dashboard-pills">{children}</div>
  </>
);
