/*
 * Draws the editing card for one chat command, be it built in or the streamer's own, along with a
 * row for choosing platforms. The card keeps no copy of the command: each control reports just the
 * field it changed through `onChange`, and the caller has to merge that into the command and pass
 * it back in. Only whether the card is unfolded is kept here. The platforms row isn't part of the
 * card itself; it is exported for callers to use.
 */
import { type ReactNode, useState } from 'react';
import { platformIds } from '#shared/platforms/list.ts';
import type { Switches } from '#shared/settings/rules.ts';
import { type CustomCommand, everywhere } from '#shared/settings/sendaroBot/commands.ts';
import { Notice, PlatformTogglePills, SelectMenu, TagListInput } from '../../../components/controls/index.ts';
import { Collapse, useLastShown } from '../../../components/motion/index.ts';
import { t } from '../../../i18n/index.ts';
import { optionsOf, PERMISSIONS } from '../parts/choices.ts';
import { EntryCard, toggleText } from '../parts/EntryCard.tsx';
import { BotLine, ReplyInput } from '../parts/ReplyInput.tsx';
import { BotRow, NumberRow } from '../parts/rows.tsx';

/** What built-in commands and the streamer's own have in common. */
type AnyCommand = Pick<
  CustomCommand,
  'name' | 'aliases' | 'permission' | 'cooldownSec' | 'userCooldownSec' | 'response' | 'enabled'
>;

/** Where apps can post at all. */
const PLATFORMS = platformIds({ can: 'canSend' }).filter(id => Object.hasOwn(everywhere, id));

/**
 * `platforms` may lack entries, whereas `onChange` is given a full set.
 */
interface PlatformsRowProps {
  platforms: Switches;
  onChange: (platforms: Switches) => void;
}

/** A platform that the command doesn't name counts as on. */
export function PlatformsRow({ platforms, onChange }: PlatformsRowProps) {
  // Only an explicit false switches a platform off. If `everywhere` had the keys a and b, `{ a:
  // false }` would become `{ a: false, b: true }`. Keys that `everywhere` doesn't have are
  // dropped. The pills cover just `PLATFORMS`, but the whole set is passed on with a change, so
  // platforms without a pill keep their state.
  const all = Object.fromEntries(Object.keys(everywhere).map(key => [key, platforms[key] !== false]));
  return (
    <BotRow
      wide
      label={t('Platforms')}
      hint={t(
        'Which platforms this command responds on. The reply always goes to whichever chat the command was typed in.',
      )}
    >
      <PlatformTogglePills
        value={all}
        keys={PLATFORMS}
        onChange={flipped => onChange({ ...all, ...flipped })}
      />
    </BotRow>
  );
}

/**
 * The one line under the title, such as a permission followed by "5s cooldown". A cooldown of 0
 * yields false and is filtered out, dot included. The wait per viewer isn't mentioned.
 */
function Summary({ command: { permission, cooldownSec } }: { command: AnyCommand }) {
  // A permission that isn't in the list is shown as the first choice; the command itself isn't
  // changed by that.
  const who = PERMISSIONS.find(({ value }) => value === permission) ?? PERMISSIONS[0];
  return [t(who.label), cooldownSec > 0 && t('{n}s cooldown', { n: cooldownSec })]
    .filter(Boolean)
    .join(' · ');
}

interface CommandCardProps {
  command: AnyCommand;
  title: string;
  about?: ReactNode;
  /**
   * Empty means no warning.
   */
  warning?: string;
  badge?: ReactNode;
  /**
   * Handed to the reply box, so without effect when `ownWords` is given.
   */
  samples?: Readonly<Record<string, string>>;
  /** It answers in words of its own, such as these. */
  ownWords?: string;
  /**
   * Read on the first render only; changing it later neither opens nor closes the card.
   */
  startsOpen?: boolean;
  isNew?: boolean;
  /**
   * Gets a part of the command, never the whole: replacing the command with it would lose the
   * other fields.
   */
  onChange: (fields: Partial<AnyCommand>) => void;
  onRemove?: () => void;
  /** Further rows. */
  children?: ReactNode;
}

/**
 * While typing, the name is passed on untouched; leaving the field puts the "!" in front. "hello"
 * becomes "!hello", and a full-width "！hello" also becomes "!hello", since that sign is replaced
 * and not kept. A name that is empty, starts with a space or already has its "!" is left alone.
 * Doing this on each keystroke would get in the way of deleting the sign to retype it. The reply
 * can be edited only if `ownWords` is undefined; otherwise those words are shown as a fixed line.
 */
export function CommandCard({
  command,
  title,
  about,
  warning = '',
  badge,
  samples,
  ownWords,
  startsOpen = false,
  isNew = false,
  onChange,
  onRemove,
  children,
}: CommandCardProps) {
  const [open, setOpen] = useState(startsOpen);
  // `warning` is already empty when the notice starts to fold away, so the notice draws this text
  // instead and `warning` only decides whether it shows.
  const shownWarning = useLastShown(warning !== '', warning);
  return (
    <EntryCard
      name={title}
      isNew={isNew}
      enabled={command.enabled}
      onSwitch={enabled => onChange({ enabled })}
      open={open}
      onToggle={() => setOpen(!open)}
      title={
        <>
          <b translate="no">{title}</b>
          {badge}
        </>
      }
      summary={<Summary command={command} />}
      toggleTitle={toggleText(open, t('Edit this command'))}
      removeTitle={t('Remove command')}
      onRemove={onRemove}
      notes={
        <>
          {about && <p className="sd-hint">{about}</p>}
          <Collapse show={warning !== ''} gap={8}>
            <Notice tone="warning">{shownWarning}</Notice>
          </Collapse>
        </>
      }
    >
      <BotRow label={t('Command')}>
        <input
          className="ui-input bot-short"
          maxLength={50}
          autoComplete="off"
          spellCheck={false}
          value={command.name}
          onChange={({ target }) => onChange({ name: target.value })}
          onBlur={() => /^[^!\s]/.test(command.name) && onChange({ name: command.name.replace(/^！?/, '!') })}
        />
      </BotRow>
      <BotRow label={t('Aliases')} hint={t('Other words that run the same command.')}>
        <TagListInput
          value={command.aliases}
          placeholder={t('!alias')}
          emptyText={t('No aliases.')}
          isParted
          maxItems={12}
          maxLength={50}
          onChange={aliases => onChange({ aliases })}
        />
      </BotRow>
      <BotRow label={t('Who can use it')}>
        <SelectMenu
          size="md"
          value={command.permission}
          options={optionsOf(PERMISSIONS)}
          onChange={permission => onChange({ permission })}
        />
      </BotRow>
      <NumberRow
        label={t('Cooldown (seconds)')}
        hint={t('Wait between uses, for everyone.')}
        min={0}
        max={300}
        step={5}
        value={command.cooldownSec}
        onChange={cooldownSec => onChange({ cooldownSec })}
      />
      <NumberRow
        label={t('Per viewer (seconds)')}
        hint={t('Wait before the same viewer can use it again.')}
        min={0}
        max={600}
        step={5}
        value={command.userCooldownSec}
        onChange={userCooldownSec => onChange({ userCooldownSec })}
      />
      {ownWords === undefined ? (
        <BotRow label={t('Reply')}>
          <ReplyInput
            value={command.response}
            samples={samples}
            onChange={response => onChange({ response })}
          />
        </BotRow>
      ) : (
        <BotRow label={t('Reply')} description={t("This command's words can't be changed.")}>
          <BotLine text={ownWords} />
        </BotRow>
      )}
      {children}
    </EntryCard>
  );
}
