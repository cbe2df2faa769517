/*
 * Lets the streamer choose among the known programs other than OBS and reports the id of the one
 * picked. It keeps no choice of its own: the value comes from the caller.
 */
import { STREAM_APPS, streamAppById } from '#shared/streamApps/index.ts';
import { PickList } from '../../../../components/controls/index.ts';
import { t } from '../../../../i18n/index.ts';
import { isMac } from '../../../../services/system.ts';

interface StreamAppPickerProps {
  value: string;
  onPick: (id: string) => void;
  disabled?: boolean;
}

/** Every program but OBS, which has screens of its own. */
export function StreamAppPicker({ value, onPick, disabled }: StreamAppPickerProps) {
  // On a Mac, programs that only run on Windows are left out, except the one already chosen, which
  // would otherwise vanish from the list that should show it as picked.
  const offered = STREAM_APPS.filter(
    ({ id, windowsOnly }) => id !== 'obs' && (!(isMac && windowsOnly) || id === value),
  );
  return (
    <PickList
      label={t('Your streaming app')}
      value={streamAppById(value).id}
      disabled={disabled}
      column={190}
      choices={offered.map(({ id, name, note }) => ({ value: id, title: t(name), note: t(note) }))}
      onPick={onPick}
    />
  );
}
