/*
 * Leads from a list of platforms to the form for one of them, inside a single dialog. The state
 * holds the picked id, whether its key is pasted by hand, and the pick that the opening began
 * with. A relay that isn't ready puts the choice of where to send from in front, while the picked
 * id is kept for later. The last step is either the account's sign-in or the editor, and both
 * close the dialog when done.
 */
import { IconButton } from '../../../components/controls/index.ts';
import './destinations.css';
import { ArrowLeft } from 'lucide-react';
import { useId, useState } from 'react';
import { type PublicPreset, relayPlatformLabel } from '#shared/relay/presets.ts';
import { CloseButton, Modal } from '../../../components/layers/index.ts';
import { PlatformMark } from '../../../components/widgets/index.ts';
import { t } from '../../../i18n/index.ts';
import { CloudBlocker } from '../cloud/CloudBlocker.tsx';
import { WhereCard } from '../cloud/WhereCard.tsx';
import { PresetsLine } from '../PresetsLine.tsx';
import type { RelayState } from '../state/useRelay.ts';
import { AccountRoad } from './AccountRoad.tsx';
import { DestinationEditor } from './DestinationEditor.tsx';
import { feedFor } from './draft.ts';
import { TileGrid } from './TileGrid.tsx';
import { useSaveDestination } from './useSaveDestination.ts';

const OWN_SERVERS: readonly string[] = ['custom', 'srt'];

interface PickedProps {
  relay: RelayState;
  preset: PublicPreset;
  isByHand: boolean;
  onByHand: () => void;
  onDone: () => void;
}

/** One picked platform: signed in to, or with a stream key that is pasted. */
function Picked({ relay, preset, isByHand, onByHand, onDone }: PickedProps) {
  // Made above the fork, so both ways save through the same hook and finish with onDone.
  const saving = useSaveDestination(relay, onDone);
  // A platform without an entry here has no account to read a key from and goes straight to the
  // editor, as does one whose key is pasted by hand.
  const account = relay.status?.keyAccounts[preset.id];
  if (account && !isByHand) {
    return (
      <AccountRoad
        preset={preset}
        account={account}
        saving={saving}
        isAdded={relay.status?.destinations.some(({ platform }) => platform === preset.id) ?? false}
        onPaste={onByHand}
        onDone={onDone}
      />
    );
  }
  // A phone sends one stream, whichever way it is held.
  const feed = relay.status?.ingestSource === 'phone' ? 'main' : feedFor(preset);
  return (
    <DestinationEditor
      relay={relay}
      initial={{ platform: preset.id, feed }}
      saving={saving}
      onCancel={onDone}
      isLocked
      pinsActions
    />
  );
}

/**
 * An empty id stands for the whole list and gets the question as its title.
 */
function titleOf(platform: string) {
  if (!platform) return t('Where should your stream go?');
  return OWN_SERVERS.includes(platform)
    ? t('Add a custom server')
    : t('Add {name}', { name: t(relayPlatformLabel(platform)) });
}

interface AddPlatformDialogProps {
  relay: RelayState;
  /** Null while it is closed, the id of a platform to begin with, or "" for the whole list. */
  pick: string | null;
  onClose: () => void;
}

/** A place to stream to, added in two steps: which one, and how the app gets its stream key. */
export function AddPlatformDialog({ relay, pick, onClose }: AddPlatformDialogProps) {
  const heading = useId();
  // The from field remembers which pick has been taken over. Opening with "kick" finds null there
  // and copies "kick" into both id and from; later renders find them equal and leave the
  // streamer's own steps alone.
  const [chosen, setChosen] = useState<{ id: string; isByHand: boolean; from: string | null }>({
    id: '',
    isByHand: false,
    from: null,
  });
  // Each opening begins with its own pick.
  if (pick !== null && chosen.from !== pick) setChosen({ id: pick, isByHand: false, from: pick });
  const { presets, status } = relay;
  const isReady = relay.stands === 'ready';
  // Without a ready relay there is no preset, but chosen.id stays and still names the platform in
  // the title. Once the relay is ready the same id finds its preset; an unknown id ends at the
  // list.
  const preset = isReady ? presets.find(({ id }) => id === chosen.id) : undefined;
  const hasAccount = preset !== undefined && status?.keyAccounts[preset.id] !== undefined;

  function close() {
    // Setting from back to null lets the same platform be opened again from its first step.
    setChosen({ id: '', isByHand: false, from: null });
    onClose();
  }
  // From a pasted key this returns to the account, if the platform has one, and otherwise to the
  // list. The spread keeps from as it was; with null there, the opening pick would be applied
  // again at once.
  const back = () =>
    setChosen({ ...chosen, id: chosen.isByHand && hasAccount ? chosen.id : '', isByHand: false });

  // The list gets the wide dialog, the other steps the narrow one. The key on Picked changes with
  // the platform and with the way its key is given, so errors and typed text of one step don't
  // carry over into the next.
  return (
    <Modal open={pick !== null} onClose={close} labelledBy={heading} width={preset || !isReady ? 600 : 920}>
      <header className="relay-dialog-head">
        {preset && (
          <>
            <IconButton small title={t('Back')} onClick={back} icon={ArrowLeft} iconSize={16} />
            <PlatformMark platform={preset.id} label={t(preset.label)} size={28} />
          </>
        )}
        <h2 id={heading}>{titleOf(isReady ? (preset?.id ?? '') : chosen.id)}</h2>
        <CloseButton onClose={close} />
      </header>
      {!isReady ? (
        // What was picked waits for a relay that can take it.
        <div className="sd-stack">
          <WhereCard relay={relay} />
          <CloudBlocker relay={relay} />
        </div>
      ) : preset ? (
        <Picked
          key={`${preset.id} ${chosen.isByHand}`}
          relay={relay}
          preset={preset}
          isByHand={chosen.isByHand}
          onByHand={() => setChosen({ ...chosen, isByHand: true })}
          onDone={close}
        />
      ) : presets.length > 0 ? (
        <TileGrid
          items={presets}
          added={status?.destinations.map(({ platform }) => platform) ?? []}
          onPick={({ id }) => setChosen({ ...chosen, id, isByHand: false })}
        />
      ) : (
        <PresetsLine relay={relay} />
      )}
    </Modal>
  );
}
