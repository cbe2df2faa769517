import { toast } from '../../../../components/layers/index.ts';
import { t } from '../../../../i18n/index.ts';
import { playAlertSound } from '../sound.ts';
import { useEdited } from './edited.ts';

/** Plays the edited alert's sound, and says when there is none to hear. */
export function TrySound({ children }: { children: string }) {
  const { section: look } = useEdited();
  async function play() {
    if (!(await playAlertSound(look))) {
      toast.error(t("The sound didn't play. Choose an audio file, or check its address."));
    }
  }
  return (
    <button type="button" className="ui-btn-secondary" disabled={!look.soundEnabled} onClick={play}>
      {children}
    </button>
  );
}
