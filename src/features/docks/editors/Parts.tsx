/*
 * Shows one of several settings pages at a time, with a row of tabs to choose it. Choosing another
 * unmounts the page before it, so unsaved local state there is lost.
 */
import { type ComponentType, useState } from 'react';
import { SegmentedControl } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';

interface PartsProps {
  /**
   * At least one part is needed, as the first is opened without a check.
   */
  parts: readonly (readonly [label: string, Part: ComponentType])[];
}

/** An editor whose pages take turns, as they do in the main window. */
export function Parts({ parts }: PartsProps) {
  // The untranslated label serves as the key, so it holds when the language changes.
  const [open, setOpen] = useState(parts[0]![0]);
  // Expects the open label to be among the parts still: a list that changed while shown could
  // leave it without a match, and this line would throw.
  const [, Part] = parts.find(([label]) => label === open)!;
  return (
    <>
      <SegmentedControl
        ariaLabel={t('Settings')}
        value={open}
        onChange={setOpen}
        options={parts.map(([label]) => ({ value: label, label: t(label) }))}
      />
      <Part />
    </>
  );
}
