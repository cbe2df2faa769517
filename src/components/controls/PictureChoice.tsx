import { Check } from 'lucide-react';
import type { ComponentProps, ReactNode } from 'react';

interface PictureChoiceProps extends ComponentProps<'button'> {
  picture: ReactNode;
  isChosen: boolean;
}

/** One of several looks, as a small picture above its name. They stand in `sd-pictures`. */
export const PictureChoice = ({ picture, isChosen, children, ...button }: PictureChoiceProps) => (
  <button type="button" {...button}>
    <span className="sd-picture">
      {picture}
      {isChosen && (
        <span className="sd-picture-check">
          <Check size={12} strokeWidth={3} aria-hidden="true" />
        </span>
      )}
    </span>
    <span className="sd-picture-name">{children}</span>
  </button>
);
