/*
 * Offers a tile for each platform and swaps the tiles for a form when a pick needs one. A pick
 * goes one of three ways: the Twitch sign-in runs in here, a platform that needs only a name opens
 * NameForm, and the others open the connections dialog by a page event. The parent can also send
 * in a misspelt name as `fix`, which an effect turns into the same local state that a pick sets.
 */
import { Plus } from 'lucide-react';
import { type ReactNode, useEffect, useState } from 'react';
import { msg } from '#shared/msg.ts';
import type { PlatformId } from '#shared/platforms/ids.ts';
import { platformLabel } from '#shared/platforms/list.ts';
import { PlatformMark } from '../../../components/widgets/index.ts';
import { t } from '../../../i18n/index.ts';
import { useLive } from '../../../live/index.tsx';
import { tell } from '../../../services/pageEvents.ts';
import { useSetupChecklist } from '../checklist.tsx';
import { type NamedPlatform, NameForm } from './NameForm.tsx';
import { TwitchStep, useTwitchSignIn } from './TwitchStep.tsx';

/** Each with what it asks for. The others are set up in the Platforms dialog. */
const SIGN_IN_CHOICES: readonly {
  key: PlatformId;
  hint: string;
  /** While the streamer needs a Google project of their own. */
  ownProject?: string;
  /**
   * Decides where a pick leads; without it, that is the connections dialog. Give 'name' only to
   * platforms that NamedPlatform covers, as `pick` casts the key without a check.
   */
  asks?: 'login' | 'name';
}[] = [
  { key: 'twitch', hint: msg('Sign in with Twitch'), asks: 'login' },
  { key: 'tiktok', hint: msg('Just your username'), asks: 'name' },
  { key: 'kick', hint: msg('Your channel name'), asks: 'name' },
  { key: 'youtube', hint: msg('Sign in once'), ownProject: msg('Guided, 5 minutes') },
  { key: 'instagram', hint: msg('Guided setup') },
  { key: 'facebook', hint: msg('Sign in once') },
  { key: 'rumble', hint: msg('Paste one link') },
];

/** A name that has to be typed anew. `times` rises with each wish, also for the same one. */
export interface Fix {
  platform: NamedPlatform;
  name: string;
  times: number;
}

interface TileProps {
  sign: ReactNode;
  label: string;
  hint: string;
  onClick: () => void;
}

const Tile = ({ sign, label, hint, onClick }: TileProps) => (
  <button type="button" className="begin-tile" onClick={onClick}>
    {sign}
    <span>
      <b>{label}</b>
      <span className="sd-hint">{hint}</span>
    </span>
  </button>
);

/** The first platform, with as little as it takes. */
export function ConnectStep({ fix, onFixed }: { fix: Fix | null; onFixed: () => void }) {
  const { touch } = useSetupChecklist();
  const hasClientId = useLive('twitchAuth', auth => auth.hasClientId);
  const hasProject = useLive('youtubeAuth', auth => auth.hasClientId);
  const [named, setNamed] = useState<NamedPlatform | null>(null);
  const twitch = useTwitchSignIn();
  // Runs for each new Fix object, even for the same platform. It does nothing when `fix` becomes
  // null, so `named` has to be cleared by `back`.
  useEffect(() => {
    if (fix) setNamed(fix.platform);
  }, [fix]);

  function hintOf({ hint, ownProject, asks }: (typeof SIGN_IN_CHOICES)[number]) {
    if (asks === 'login' && !hasClientId) return t('Not available in this copy of Sendaro');
    // For YouTube this gives the guided hint until there is a project, then 'Sign in once'.
    // Entries without `ownProject` keep their hint either way.
    return t(!hasProject && ownProject ? ownProject : hint);
  }
  // Clears both places that hold the form open. If the parent kept its `fix`, step 1 would stay
  // open although it is done.
  function back() {
    setNamed(null);
    if (fix) onFixed();
  }

  function pick({ key, asks }: (typeof SIGN_IN_CHOICES)[number]) {
    touch();
    // Without a client id Twitch matches neither this branch nor the next, so its tile opens the
    // connections dialog.
    if (asks === 'login' && hasClientId) void twitch.start();
    else if (asks === 'name') setNamed(key as NamedPlatform);
    else tell('sendaro:open-connections', { platform: key });
  }

  // Comes before the look at the Twitch sign-in, so a name to fix shows even while a sign-in is
  // under way.
  if (named) {
    return (
      <NameForm
        key={`${named} ${fix?.times}`}
        platform={named}
        start={fix?.name ?? ''}
        onBack={back}
        // Otherwise the step ticks itself once the platform answers.
        onSaved={() => fix && back()}
      />
    );
  }
  // Takes the place of the tiles until the sign-in is idle again.
  if (twitch.state !== 'idle') return <TwitchStep signIn={twitch} />;
  return (
    <>
      <p>{t('Pick one to start. You can add the rest later.')}</p>
      <div className="begin-tiles">
        {SIGN_IN_CHOICES.map(choice => (
          <Tile
            key={choice.key}
            sign={<PlatformMark platform={choice.key} label={platformLabel(choice.key)} size={40} />}
            label={platformLabel(choice.key)}
            hint={hintOf(choice)}
            onClick={() => pick(choice)}
          />
        ))}
        <Tile
          sign={
            <span className="begin-more">
              <Plus size={18} aria-hidden="true" />
            </span>
          }
          label={t('More')}
          hint={t('Every other platform, or your own stream server')}
          onClick={() => {
            touch();
            tell('sendaro:open-connections', { platform: 'more' });
          }}
        />
      </div>
    </>
  );
}
