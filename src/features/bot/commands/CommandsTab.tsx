/*
 * Puts together the bot's Commands tab: the streamer's own commands in one column, the built-in
 * ones and two further topics in the other. Cards don't keep the command they edit; they read it
 * from the settings and send back changes worked out from the newest settings. Own commands are
 * told apart by id, built-in ones by their key in BUILT_INS. The list of own commands also works
 * out, on each draw, which of them can't answer because another command has the same word, and
 * hands each card its warning.
 */
import { Fragment, memo, useState } from 'react';
import { changeById, removeById } from '#shared/byId.ts';
import { speechCommands } from '#shared/chatCommands/allCommands.ts';
import { offInLoyalty } from '#shared/offInLoyalty.ts';
import { sentences } from '#shared/sentences.ts';
import { DEFAULTS } from '#shared/settings/index.ts';
import { newId } from '#shared/settings/rules.ts';
import { type CustomCommand, customCommands, everywhere } from '#shared/settings/sendaroBot/commands.ts';
import { WHO_FOLLOWS } from '#shared/whoFollows.ts';
import {
  MutedText,
  SectionCard,
  SelectMenu,
  StatusPill,
  tellIfFull,
} from '../../../components/controls/index.ts';
import { placeOf } from '../../../components/nav/index.ts';
import { openTabAt } from '../../../components/nav/openTabAt.ts';
import { PageHead } from '../../../components/page/index.ts';
import { msg, t, viewerWords } from '../../../i18n/index.ts';
import { useLive, useSetting } from '../../../live/index.tsx';
import { openTab } from '../../../services/pageEvents.ts';
import { optionsOf } from '../parts/choices.ts';
import { useGround } from '../parts/ground.ts';
import { MoreSettings } from '../parts/MoreSettings.tsx';
import { NeedsCurrency } from '../parts/NeedsCurrency.tsx';
import { BotRow, NumberRow, SwitchLine } from '../parts/rows.tsx';
import { useBot, useBotEdits } from '../useBot.ts';
import { BUILT_INS, type BuiltInKey } from './builtIns.ts';
import { CommandCard, PlatformsRow } from './CommandCard.tsx';
import { CommandsPage } from './CommandsPage.tsx';
import { nameClashes } from './nameClashes.ts';
import { commandsStanding } from './standing.ts';
import { useCommandsPage } from './useCommandsPage.ts';

/**
 * More than a starting name: OwnCommand compares against it, so a card whose command still has
 * this name is told to start open.
 */
const NEW_NAME = '!newcommand';
/**
 * Used both to ask whether the tab has a place here and to open it, so the import link shows only
 * when it leads somewhere.
 */
const IMPORT_TAB = 'dataManager';

/**
 * A function, not a constant, because each command needs its own id, its own aliases array and its
 * own copy of the platforms. Sharing the everywhere object would let a change to one reach the
 * others. The reply is put into words once, here, and stored as ordinary text.
 */
const newCommand = (): CustomCommand => ({
  id: newId('cmd_'),
  name: NEW_NAME,
  aliases: [],
  response: viewerWords.t('Hi {user}! Change this reply to anything you like.'),
  description: '',
  permission: 'everyone',
  cooldownSec: 5,
  userCooldownSec: 0,
  cost: 0,
  platforms: { ...everywhere },
  enabled: true,
});

interface OwnCommandProps {
  command: CustomCommand;
  /**
   * Empty when the command can answer.
   */
  warning: string;
  /**
   * True for the command added last in this list, so for one card at most.
   */
  isNew: boolean;
}

/** There may be hundreds: a letter typed in one draws no other. */
const OwnCommand = memo(({ command, warning, isNew }: OwnCommandProps) => {
  // The command itself comes in as a prop, and memo compares props by reference. Commands that an
  // edit doesn't touch therefore have to stay the same objects; copying the whole list on each
  // change would redraw every card.
  const { patch } = useBotEdits();
  const { id, name, platforms, cost } = command;
  // Starts from the newest list, not from the command drawn here, so two quick edits to different
  // fields both last. Going by id keeps it right when commands before this one were removed.
  const change = (fields: Partial<CustomCommand>) =>
    patch(newest => ({ customCommands: changeById(newest.customCommands, id, fields) }));
  return (
    <CommandCard
      command={command}
      title={name || t('(unnamed)')}
      warning={warning}
      startsOpen={name === NEW_NAME}
      isNew={isNew}
      onChange={change}
      onRemove={() => patch(newest => ({ customCommands: removeById(newest.customCommands, id) }))}
    >
      <PlatformsRow platforms={platforms} onChange={chosen => change({ platforms: chosen })} />
      <NumberRow
        label={t('Cost (points)')}
        hint={t('0 = free.')}
        min={0}
        max={10_000}
        step={10}
        value={cost}
        onChange={price => change({ cost: price })}
      />
      {cost > 0 && <NeedsCurrency />}
    </CommandCard>
  );
});

function OwnCommands() {
  const { bot, patch } = useBot();
  const own = bot.customCommands;
  // Id of the command added last, empty until the first one. It lives in this component, so the
  // mark is gone once the list is mounted anew.
  const [added, setAdded] = useState('');
  // Stops before making anything when the list is at customCommands.most. The id is noted before
  // the command is appended, so that its card can be marked as new from its first draw.
  function add() {
    if (tellIfFull(own, customCommands.most)) return;
    const command = newCommand();
    setAdded(command.id);
    patch(newest => ({ customCommands: [...newest.customCommands, command] }));
  }
  // The groups only matter for display, so they are flattened here into one list of the built-in
  // commands' current settings, with the names and on/off states that the streamer gave them.
  const builtIns = BUILT_INS.flatMap(({ commands }) => commands.map(({ key }) => bot.commands[key]));
  // Which words read-aloud answers to depends on these two settings. Both are hooks and have to
  // run on each draw, so they must not move behind a condition.
  const spoken = speechCommands({ ttsEngine: useSetting('ttsEngine'), nativeTts: useSetting('nativeTts') });
  // One entry per own command, in the same order: clashes[2] belongs to own[2]. Sorting or
  // filtering own before drawing the cards would put warnings on the wrong ones.
  const clashes = nameClashes(own, builtIns, spoken);

  return (
    <SectionCard
      title={t('Your commands')}
      action={
        <button type="button" className="ui-btn ui-btn-sm" onClick={add}>
          {t('+ Add command')}
        </button>
      }
    >
      {own.length === 0 && (
        <MutedText>
          {t('None yet. Add one, or a mod can type !addcom in chat.')}{' '}
          {placeOf(IMPORT_TAB) && (
            <button
              type="button"
              className="sd-link"
              onClick={() => openTabAt(IMPORT_TAB, 'import-commands')}
            >
              {t('Bring them over from Nightbot or StreamElements')}
            </button>
          )}
        </MutedText>
      )}
      <ul className="sd-list">
        {own.map((command, index) => (
          <OwnCommand
            key={command.id}
            command={command}
            warning={clashes[index]!}
            isNew={command.id === added}
          />
        ))}
      </ul>
    </SectionCard>
  );
}

const LISTS = [
  {
    value: 'public',
    label: msg('Commands everyone can use'),
    hint: msg('The reply is public, so mod-only commands stay hidden.'),
  },
  { value: 'role', label: msg('What the caller can use'), hint: msg('Mods also see mod-only commands.') },
] as const;

/**
 * Shown only inside the card of the commands command. The choice sits beside the commands in the
 * bot's settings, not within that command, so it is saved with patch and not with the card's
 * change.
 */
function ListedCommands() {
  const { bot, patch } = useBot();
  return (
    <BotRow label={t('Lists')}>
      <SelectMenu
        size="md"
        value={bot.commandsListMode}
        options={optionsOf(LISTS)}
        onChange={commandsListMode => patch({ commandsListMode })}
      />
    </BotRow>
  );
}

interface BuiltInCardProps {
  name: BuiltInKey;
  about: string;
  sample: string;
}

/** What most of them say depends on what happened: the others only find out a value, and word it as the streamer likes. */
const isWorded = (name: BuiltInKey) =>
  DEFAULTS.settings.sendaroBot.commands[name].response.trim() !== '{args}';

/**
 * Its props are three strings, which memo compares by value, so a sample built anew on each draw
 * of the list doesn't redraw the card. The settings are picked out by name in here, for this one
 * command.
 */
const BuiltInCard = memo(({ name, about, sample }: BuiltInCardProps) => {
  const { patchIn } = useBotEdits();
  const command = useLive('settings', ({ sendaroBot }) => sendaroBot.commands[name]);
  // Either a text saying why the command does nothing for now, or something falsy. It is shown as
  // a link to the loyalty tab, and only while the command itself is on.
  const off = useLive('settings', ({ sendaroBot }) => offInLoyalty(name, sendaroBot));
  // Returns just the one changed key, merged over its newest value: for clip, change({ platforms
  // }) gives { clip: { ...newest.clip, platforms } }. Without the inner spread the command's other
  // fields would be missing from the new value.
  const change = (fields: object) =>
    patchIn('commands', newest => ({ [name]: { ...newest[name], ...fields } }));
  // Whether the settings of a command have a platforms field decides two things: with it the card
  // gets the row of platforms, without it the Twitch-only badge. A cleared name shows the default
  // one as title. Where the default reply is more than {args}, ownWords stays undefined.
  return (
    <CommandCard
      command={command}
      title={command.name || DEFAULTS.settings.sendaroBot.commands[name].name}
      about={
        <>
          {t(about)}{' '}
          {off && command.enabled && (
            <button type="button" className="sd-link" onClick={() => openTab('sendaroBotLoyalty')}>
              {t(off)}
            </button>
          )}
        </>
      }
      samples={{ args: sample }}
      ownWords={isWorded(name) ? undefined : sample}
      badge={!('platforms' in command) && <StatusPill dot={false}>{t('Twitch only')}</StatusPill>}
      onChange={change}
    >
      {'platforms' in command && (
        <PlatformsRow platforms={command.platforms} onChange={platforms => change({ platforms })} />
      )}
      {name === 'commands' && <ListedCommands />}
    </CommandCard>
  );
});

const BuiltInCommands = () => (
  <SectionCard title={t('Built-in commands')}>
    {BUILT_INS.map(({ title, commands }) => (
      <Fragment key={title}>
        <h3 className="bot-group">{t(title)}</h3>
        <ul className="sd-list">
          {commands.map(({ key, about, sample }) => (
            <BuiltInCard key={key} name={key} about={about} sample={sample()} />
          ))}
        </ul>
      </Fragment>
    ))}
  </SectionCard>
);

/**
 * The status is asked for here and not in CommandsPage, because the topic's summary and warning
 * need it as well as its body.
 */
function More() {
  const { bot, patch } = useBot();
  const state = useCommandsPage();
  const { status, obstacle } = state;
  const { enabled, url } = bot.commandsPage;
  // What stands in the way says more than a plain "off", so it comes first.
  const off = obstacle?.why ?? t('Off. A web page that lists your commands for viewers');
  // The summary goes through its cases in order: no status yet, then on, then off. When on it
  // shows the address, from the settings or else from the status, and "On" if neither has one. An
  // obstacle marks the topic only while the page is off, as it is then that it keeps the switch
  // from being used.
  const page = {
    title: t('Commands page'),
    summary: !status ? t('Checking…') : enabled ? url || status.url || t('On') : off,
    warns: !enabled && obstacle !== null,
    body: <CommandsPage state={state} />,
  };
  const followers = {
    title: t('Followers'),
    summary: bot.strictFollowerCheck
      ? t('Twitch: only people who follow you count')
      : t('Twitch: everyone in chat counts as a follower'),
    body: (
      <SwitchLine
        label={t('Real follow check')}
        description={sentences([t('For commands only followers can use.'), t(WHO_FOLLOWS)])}
        checked={bot.strictFollowerCheck}
        onChange={strictFollowerCheck => patch({ strictFollowerCheck })}
      />
    ),
  };
  return <MoreSettings topics={[page, followers]} />;
}

export default function CommandsTab() {
  return (
    <>
      <PageHead standing={commandsStanding(useGround())} />
      <div className="panel-columns roomy">
        <div>
          <OwnCommands />
        </div>
        <div>
          <BuiltInCommands />
          <More />
        </div>
      </div>
    </>
  );
}
