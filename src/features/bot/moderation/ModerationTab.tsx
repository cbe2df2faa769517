/*
 * Lays out the moderation page: a head with the main switch and status, the basic rules and
 * filters in one column, the ladder, tester and replay in the other. The sections pass almost
 * nothing to each other. They read the same bot settings through hooks and write with patchIn, so
 * a filter switched on in its card also changes the count above it and the status in the head.
 */
import './moderation.css';
import { platformLabel } from '#shared/platforms/list.ts';
import {
  CollapsibleCard,
  howManyOn,
  PlatformTogglePills,
  SelectMenu,
} from '../../../components/controls/index.ts';
import { PageHead } from '../../../components/page/index.ts';
import { isSourceRun } from '../../../experimental.ts';
import { formatList } from '../../../i18n/formatList.ts';
import { t, viewerWords } from '../../../i18n/index.ts';
import { useAppInfo } from '../../../services/appInfo.ts';
import { optionsOf, PERMISSIONS } from '../parts/choices.ts';
import { useGround } from '../parts/ground.ts';
import { ReplyInput } from '../parts/ReplyInput.tsx';
import { BotRow, NumberRow, SwitchLine } from '../parts/rows.tsx';
import { WARNING_TOKENS } from '../parts/tokens.ts';
import { useBot, useBotEdits } from '../useBot.ts';
import { AiModerationCard } from './AiModerationCard.tsx';
import { ChatReplayCard } from './ChatReplayCard.tsx';
import { EscalationLadder } from './EscalationLadder.tsx';
import { FilterCard } from './FilterCard.tsx';
import { FILTERS } from './filters.ts';
import { ModerationTester } from './ModerationTester.tsx';
import { moderationStanding } from './standing.ts';

/**
 * as const keeps the literal ids, which index platforms below. Their order is also the order of
 * the names in the card's summary.
 */
const PLATFORMS = ['twitch', 'kick'] as const;

/**
 * hasAi changes only the description under Platforms. The role and the permit time are single
 * values and are patched directly, whereas platforms and warn are nested objects, so their edits
 * spread the newest copy first.
 */
function AutoModeration({ hasAi }: { hasAi: boolean }) {
  const { bot, patchIn } = useBot();
  const { platforms, permitRole, permitSeconds, warn } = bot.autoMod;
  // Switching the answer off sends only enabled. The spread keeps the template, so the same text
  // is there when it is switched on again.
  const changeWarning = (change: Partial<typeof warn>) =>
    patchIn('autoMod', newest => ({ warn: { ...newest.warn, ...change } }));
  // With only kick switched on this yields ['kick']. With none, the summary says None instead of
  // showing an empty list.
  const checked = PLATFORMS.filter(id => platforms[id]);
  return (
    <CollapsibleCard
      id="modBasics"
      title={t('Auto-moderation')}
      summary={checked.length > 0 ? formatList(checked.map(platformLabel)) : t('None')}
      hintInline={t(
        'Removes messages that break your rules on Twitch and Kick. Trusted viewers are never checked.',
      )}
    >
      <BotRow
        wide
        label={t('Platforms')}
        description={
          hasAi ? t('Covers the filters below and AI moderation.') : t('Covers the filters below.')
        }
      >
        <PlatformTogglePills
          value={platforms}
          keys={PLATFORMS}
          onChange={flipped =>
            patchIn('autoMod', newest => ({ platforms: { ...newest.platforms, ...flipped } }))
          }
        />
      </BotRow>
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
      <NumberRow
        label={t('!permit lasts (seconds)')}
        hint={t('A mod types !permit <user> to let them post one link.')}
        min={5}
        max={600}
        step={5}
        value={permitSeconds}
        onChange={seconds => patchIn('autoMod', { permitSeconds: seconds })}
      />
      <SwitchLine
        label={t('Answer in chat')}
        description={t(
          'Tells the viewer whose message was removed. With the escalation ladder on, its steps say it instead.',
        )}
        checked={warn.enabled}
        onChange={enabled => changeWarning({ enabled })}
      />
      {warn.enabled && (
        <BotRow wide label={t('Message')}>
          <ReplyInput
            value={warn.template}
            tokens={WARNING_TOKENS.filter(({ tok }) => tok !== 'offense')}
            samples={{ rule: viewerWords.t('banned words') }}
            maxLength={300}
            onChange={template => changeWarning({ template })}
          />
        </BotRow>
      )}
    </CollapsibleCard>
  );
}

/**
 * Counts the filters by their own switches, which are separate from the main one: with auto-mod
 * off, the summary can still report three as on. The main switch decides only whether the card
 * starts out open.
 */
function Filters() {
  const { autoMod } = useBot().bot;
  const on = FILTERS.filter(({ key }) => autoMod[key].enabled);
  return (
    <CollapsibleCard
      id="modFilters"
      defaultOpen={autoMod.enabled}
      title={t('Filters')}
      summary={howManyOn(on.length, FILTERS.length)}
    >
      <ul className="sd-list">
        {FILTERS.map(filter => (
          <FilterCard key={filter.key} filter={filter} />
        ))}
      </ul>
    </CollapsibleCard>
  );
}

export default function ModerationTab() {
  // Read once and handed down, so the AI card and the text that mentions AI moderation appear or
  // vanish together.
  const hasAi = isSourceRun(useAppInfo());
  const ground = useGround();
  const { patchIn } = useBotEdits();
  return (
    <>
      <PageHead
        standing={moderationStanding(ground)}
        toggle={{
          name: t('Auto-mod on'),
          isOn: ground.bot.autoMod.enabled,
          // Writes the main switch alone, so the filters keep their own switches and come back as
          // they were.
          turn: enabled => patchIn('autoMod', { enabled }),
        }}
      />
      <div className="panel-columns roomy">
        <div>
          <AutoModeration hasAi={hasAi} />
          <Filters />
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
