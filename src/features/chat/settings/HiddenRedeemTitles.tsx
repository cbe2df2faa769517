import { useId } from 'react';
import { ARRAY_MAX_LEN } from '#shared/settings/schema.ts';
import {
  CollapsibleCard,
  FieldLabelContext,
  howMany,
  TagListInput,
} from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';

interface HiddenRedeemTitlesProps {
  /** Under it the card remembers whether it was open. */
  card: string;
  title: string;
  hint: string;
  hidden: readonly string[];
  suggestions?: readonly string[];
  onChange: (hidden: string[]) => void;
  placeholder?: string;
  emptyText?: string;
}

/** A card with a list of what the chat leaves out: reward titles, or with other words viewers. */
export function HiddenRedeemTitles({
  card,
  title,
  hint,
  hidden,
  suggestions,
  onChange,
  placeholder = t('Reward title to hide (e.g. Hydrate)'),
  emptyText = t('Nothing hidden. Add a title above to filter it out.'),
}: HiddenRedeemTitlesProps) {
  const id = useId();
  return (
    <CollapsibleCard
      id={card}
      title={<span id={id}>{title}</span>}
      hint={hint}
      summary={howMany(hidden.length)}
    >
      <FieldLabelContext value={id}>
        <TagListInput
          format="array"
          value={hidden}
          suggestions={suggestions}
          maxItems={ARRAY_MAX_LEN}
          onChange={onChange}
          placeholder={placeholder}
          emptyText={emptyText}
        />
      </FieldLabelContext>
    </CollapsibleCard>
  );
}
