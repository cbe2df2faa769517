/*
 * Draws the settings of a shareable web page with the bot's commands: the switch, whatever stands
 * in its way, the link, and the choice of what !commands replies. What the streamer chose is read
 * from bot.commandsPage and written back through patchIn. How the page stands comes in as state,
 * made by useCommandsPage in the parent, which draws its own summary from the same object. Apart
 * from the switch and the advanced part, the controls show only while the page is enabled.
 */
import { ChevronDown, ExternalLink } from 'lucide-react';
import { useState } from 'react';
import {
  CopyableUrl,
  Field,
  Notice,
  SelectMenu,
  TryAgainNotice,
} from '../../../components/controls/index.ts';
import { Collapse } from '../../../components/motion/index.ts';
import { formatTime, msg, t } from '../../../i18n/index.ts';
import { optionsOf } from '../parts/choices.ts';
import { BotRow, SwitchLine } from '../parts/rows.tsx';
import { useBot } from '../useBot.ts';
import type { CommandsPageState } from './useCommandsPage.ts';

/**
 * The as const keeps each value a literal ('both', 'link', 'list') instead of a plain string, so
 * the choice handed to onChange can be typed as one that the reply setting accepts.
 */
const REPLIES = [
  {
    value: 'both',
    label: msg('The commands and the link'),
    hint: msg('As many commands as fit in one message, then the link to all of them.'),
  },
  { value: 'link', label: msg('The link alone'), hint: msg('Short, whatever the number of commands.') },
  { value: 'list', label: msg('The commands alone'), hint: msg('As without a commands page.') },
] as const;

/** A public web page that lists the bot's commands. */
export function CommandsPage({ state }: { state: CommandsPageState }) {
  const { bot, patchIn } = useBot();
  const { status, obstacle, send } = state;
  const [isOpen, setOpen] = useState(false);
  const { enabled, reply, showMods } = bot.commandsPage;
  // The address in the settings wins; the one from the status fills in while the settings hold
  // none. With || an empty string falls through as well, which ?? would not allow.
  const url = bot.commandsPage.url || status?.url;
  // A pending send counts only while signed in. With no status yet this is undefined, so the line
  // below the link falls back to the time of the last send.
  const isSending = status?.pending && status.signedIn;
  const sent = status?.lastAt ? t('Last sent {time}', { time: formatTime(status.lastAt) }) : '';

  // An obstacle blocks turning the page on but not turning it off: with enabled true the switch
  // waits for the status alone. A send error shows only when signed in, since a signed-out
  // streamer already gets the obstacle's notice.
  return (
    <>
      <SwitchLine
        label={t('Share a commands page')}
        description={t(
          'Viewers open it from chat to see every command, kept up to date as you change them. !commands links to it. Off until you turn it on.',
        )}
        checked={enabled}
        disabled={!status || (!enabled && obstacle !== null)}
        onChange={on => patchIn('commandsPage', { enabled: on })}
      />
      {obstacle && (
        <Notice
          action={
            obstacle.action && (
              <button type="button" className="ui-btn-secondary ui-btn-sm" onClick={obstacle.action.run}>
                {obstacle.action.label}
              </button>
            )
          }
        >
          {obstacle.why}
        </Notice>
      )}
      {enabled && status?.signedIn && status.error && (
        <TryAgainNotice tone="danger" onRetry={send}>
          {status.error}
        </TryAgainNotice>
      )}
      {enabled && url && (
        <Field label={t('Your commands page')}>
          <CopyableUrl url={url}>
            <a className="ui-btn-ghost ui-btn-sm" href={url} target="_blank" rel="noreferrer">
              <ExternalLink size={14} aria-hidden="true" />
              {t('Open')}
            </a>
          </CopyableUrl>
        </Field>
      )}
      {enabled && (
        <>
          <p className="sd-hint" role="status">
            {isSending ? t('Sending your commands…') : sent}
          </p>
          <BotRow label={t('!commands says')}>
            <SelectMenu
              size="md"
              value={reply}
              options={optionsOf(REPLIES)}
              onChange={next => patchIn('commandsPage', { reply: next })}
            />
          </BotRow>
        </>
      )}
      <div>
        <button
          type="button"
          className="ui-btn-ghost ui-btn-sm"
          aria-expanded={isOpen}
          onClick={() => setOpen(!isOpen)}
        >
          {t('Advanced')}
          <ChevronDown className="sd-chevron" size={14} aria-hidden="true" />
        </button>
        <Collapse show={isOpen} gap={10}>
          <SwitchLine
            label={t('Show mod-only commands')}
            description={t(
              "Off by default: the page lists what your viewers can use. Turn on to list your mods' commands too.",
            )}
            checked={showMods}
            disabled={!status}
            onChange={on => patchIn('commandsPage', { showMods: on })}
          />
        </Collapse>
      </div>
    </>
  );
}
