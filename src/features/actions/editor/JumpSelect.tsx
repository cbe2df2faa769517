import { END_OF_ACTION } from '#shared/actions/stepTypes.ts';
import { Field, SelectMenu } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import type { JumpTarget } from '../sentences.ts';

interface JumpSelectProps {
  label: string;
  value: string;
  onChange: (id: string) => void;
  targets: readonly JumpTarget[];
  /** The entry for no jump. */
  none: string;
  hint?: string;
  allowEnd?: boolean;
}

/** Which step comes next. A stored jump that isn't offered, to a deleted or earlier step, looks like none. */
export const JumpSelect = ({
  label,
  value,
  onChange,
  targets,
  none,
  hint,
  allowEnd = false,
}: JumpSelectProps) => (
  <Field label={label} hint={hint}>
    <SelectMenu
      size="md"
      value={targets.some(({ id }) => id === value) || (allowEnd && value === END_OF_ACTION) ? value : ''}
      onChange={onChange}
      options={[
        { value: '', label: none },
        ...targets.map(({ id, label: step }) => ({ value: id, label: t('Skip to {step}', { step }) })),
        ...(allowEnd ? [{ value: END_OF_ACTION, label: t('End the action') }] : []),
      ]}
    />
  </Field>
);
