import './moderation.css';
import { own } from '#shared/settings/rules.ts';
import {
  Notice,
  NoticeButton,
  PlatformTogglePills,
  SectionCard,
  SelectMenu,
} from '../../../components/controls/index.ts';
import { isSourceRun } from '../../../experimental.ts';
import { t } from '../../../i18n/index.ts';
import { useFrame } from '../../../live/index.tsx';
import { useAppInfo } from '../../../services/appInfo.ts';
import { tell } from '../../../services/pageEvents.ts';
import { refreshPlatforms, usePlatforms } from '../../../services/platforms.ts';
import { optionsOf, PERMISSIONS } from '../parts/choices.ts';
import { BotRow, NumberRow, SwitchLine } from '../parts/rows.tsx';
import { TopNote } from '../parts/TopNote.tsx';
import { useBot } from '../useBot.ts';
import { AiModerationCard } from './AiModerationCard.tsx';
import { ChatReplayCard } from './ChatReplayCard.tsx';
import { EscalationLadder } from './EscalationLadder.tsx';
import { FilterCard } from './FilterCard.tsx';
import { FILTERS } from './filters.ts';
import { ModerationTester } from './ModerationTester.tsx';
import { Unchecked } from './Unchecked.tsx';

/** A chat can be read by its name alone, but then nothing is removed there. */
function SignInFirst() {
  const { platforms } = useBot().bot.autoMod;
  useFrame('kickAuth', refreshPlatforms);
  const readOnly = usePlatforms().find(
    ({ id, runtime, capabilities }) =>
      own(platforms, id) === true && runtime?.connected === true && !capabilities.canDelete.available,
  );
  if (!readOnly) return null;
  const { id, label } = readOnly;
  return (
    <Notice
      tone="warning"
      action={
        <NoticeButton isMain onClick={() => tell('sendaro:open-connections', { platform: id })}>
          {t('Sign in')}
        </NoticeButton>
      }
    >
      {t("You aren't signed in to {platform}, so nothing is removed from its chat.", { platform: label })}
    </Notice>
  );
}

function AutoModeration({ hasAi }: { hasAi: boolean }) {
  const { bot, patchIn } = useBot();
  const { enabled, platforms, permitRole, permitSeconds } = bot.autoMod;
  return (
    <SectionCard
      title={t('Auto-moderation')}
      hintInline={t(
        'Removes messages that break your rules on Twitch and Kick. Trusted viewers are never checked.',
      )}
    >
      <SwitchLine
        label={t('Auto-mod on')}
        checked={enabled}
        onChange={on => patchIn('autoMod', { enabled: on })}
      />
      <BotRow
        wide
        label={t('Platforms')}
        description={
          hasAi ? t('Covers the filters below and AI moderation.') : t('Covers the filters below.')
        }
      >
        <PlatformTogglePills
          value={platforms}
          keys={['twitch', 'kick']}
          onChange={flipped =>
            patchIn('autoMod', newest => ({ platforms: { ...newest.platforms, ...flipped } }))
          }
        />
      </BotRow>
      {enabled && <SignInFirst />}
      <BotRow
        label={t('Trusted role')}
        description={t(
          'This role and everyone above it skip every filter. A filter can also trust more roles on its own.',
        )}
      >
        <SelectMenu
          size="md"
          value={permitRole}
          options={optionsOf(PERMISSIONS)}
          onChange={role => patchIn('autoMod', { permitRole: role })}
        />
      </BotRow>
      <Unchecked />
      <NumberRow
        label={t('!permit lasts (seconds)')}
        hint={t('A mod types !permit <user> to let them post one link.')}
        min={5}
        max={600}
        step={5}
        value={permitSeconds}
        onChange={seconds => patchIn('autoMod', { permitSeconds: seconds })}
      />
    </SectionCard>
  );
}

export default function ModerationTab() {
  const hasAi = isSourceRun(useAppInfo());
  return (
    <>
      <TopNote />
      <div className="panel-columns roomy">
        <div>
          <AutoModeration hasAi={hasAi} />
          <SectionCard title={t('Filters')}>
            <ul className="sd-list">
              {FILTERS.map(filter => (
                <FilterCard key={filter.key} filter={filter} />
              ))}
            </ul>
          </SectionCard>
        </div>
        <div>
          <EscalationLadder />
          {hasAi && <AiModerationCard />}
          <ModerationTester />
          <ChatReplayCard hasAi={hasAi} />
        </div>
      </div>
    </>
  );
}
