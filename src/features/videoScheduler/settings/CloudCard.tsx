/*
 * Shows whether the Supabase project is set up, lists the steps to get there, and tests and saves
 * its address and key. The stored settings are asked for on mount, by the check button and again
 * after a successful save, and the pill and the address line follow from that answer. What the
 * user types is held apart from it until it is sent. When a save fails because a table is closed,
 * the refusal is turned into an SQL command to copy.
 */
import { ExternalLink, RefreshCw } from 'lucide-react';
import { useEffect, useState } from 'react';
import { verbatim } from '#shared/msg.ts';
import { own, toText } from '#shared/settings/rules.ts';
import {
  ConnectionStatePill,
  CopyButton,
  Field,
  IconButton,
  SecretInput,
  SectionCard,
  ToldLine,
} from '../../../components/controls/index.ts';
import { CopyField, connectionErrorText, fillSlot, fillSlots } from '../../../components/widgets/index.ts';
import { t } from '../../../i18n/index.ts';
import { ApiError, apiRequest, isUnreached } from '../../../services/api.ts';
import { useAnswer } from '../../../services/useAnswer.ts';
import { Steps } from './Steps.tsx';
import { useSaving } from './useSaving.ts';

/**
 * Both lines start with "--", so SQL takes them as comments and running them changes nothing.
 */
const SQL_NOTE = verbatim(
  "-- Run this in your Supabase dashboard's SQL editor.\n-- The full schema is in supabase-schema.sql of the publisher service's project.\n",
);

/**
 * A refusal names one table at a time; with this list a single command opens all four, instead of
 * one failed try for each.
 */
const TABLES = ['vs_posts', 'vs_connections', 'vs_tags', 'vs_settings'];

/** Supabase lets nobody use a new table until it is told to. All of ours were made together. */
function grantFor(refusal: string) {
  // No match gives null, and the empty list then leaves `table` undefined. Only letters, digits
  // and underscores are captured, so nothing else of the refusal's text gets into the command.
  const [, table] = /permission denied for table "?(\w+)/.exec(refusal) ?? [];
  if (!table) return '';
  // A refusal for vs_posts yields a grant on all four tables; one for a table that isn't in the
  // list yields a grant on that table alone.
  const tables = TABLES.includes(table) ? TABLES.join(', ') : table;
  return `grant select, insert, update, delete on ${tables} to anon;`;
}

/**
 * The step's name goes into the label, so that a screen reader can tell the icon links apart.
 */
const OpenLink = ({ step, href }: { step: string; href: string }) => (
  <a
    className="ui-btn-icon"
    href={href}
    target="_blank"
    rel="noopener noreferrer"
    title={t('Open in browser')}
    aria-label={t('{step}: open in browser', { step })}
  >
    <ExternalLink size={14} aria-hidden="true" />
  </a>
);

/** Where posts are kept, and who publishes them. */
export function CloudCard({ onSave }: { onSave: () => Promise<void> }) {
  const { value, isAsking, ask } = useAnswer(() => apiRequest('GET /api/video-scheduler/supabase-config'));
  const { isSaving, told, tell, save } = useSaving();
  /** Null until something was typed. */
  const [typedUrl, setUrl] = useState<string | null>(null);
  const [key, setKey] = useState('');
  // The SQL command to show; empty hides the copy field.
  const [grant, setGrant] = useState('');
  // biome-ignore lint/correctness/useExhaustiveDependencies: once.
  useEffect(() => void ask(), []);
  // Until an answer is there, this counts as not set up, with an empty address, so the input has a
  // text from the start.
  const { configured = false, url: savedUrl = '' } = value ?? {};
  // With `||` instead, emptying the field would at once bring the saved address back.
  const url = typedUrl ?? savedUrl;

  async function test() {
    // The key may be left blank only while the address is still the saved one. A changed address
    // needs its key typed, and so does a first setup.
    const hasKey = key.trim() !== '' || (configured && url.trim() === savedUrl);
    if (!url.trim() || !hasKey) {
      return tell({ ok: false, text: t('Both Project URL and Key are required.') });
    }
    // Takes away the command of an earlier try, so that it doesn't stand beside the new result.
    setGrant('');
    const isConnected = await save(async () => {
      // A blank key is sent as empty text, which the check above lets through only for the address
      // already saved.
      const body = { supabaseUrl: url.trim(), supabaseKey: key.trim() };
      try {
        await apiRequest('POST /api/video-scheduler/supabase-config', { body });
      } catch (error) {
        // Only an ApiError carries an answer to look into; for other errors the result is empty
        // and no command is shown.
        const missing = error instanceof ApiError ? grantFor(toText(own(error.data, 'detail'))) : '';
        setGrant(missing);
        // Asked first, because a closed table is something the user can open with the command set
        // just above. The message takes the place of the raw refusal.
        if (missing) throw new Error(t('Supabase keeps its new tables closed until you open them.'));
        // Errors that isUnreached doesn't pick out are passed on unchanged, with their own
        // message; the rest are reworded below.
        if (!isUnreached(error)) throw error;
        throw new Error(connectionErrorText(error, 'Supabase', { tag: 'video-scheduler' }));
      }
      return t('Connected! Your posts will now sync with Supabase.');
    });
    // Only after success: asking again brings the new address and state into the card while the
    // parent's own refresh runs beside it. After a failure the earlier answer stays in view.
    if (isConnected) await Promise.all([ask(), onSave()]);
  }

  // Used twice each, as the step's title and in the label of its link, so the two can't drift
  // apart.
  const project = t('Create a free Supabase project');
  const publisher = t('Deploy the publisher service');
  return (
    <SectionCard
      title={t('Cloud publishing service')}
      action={
        <span className="sd-line">
          <ConnectionStatePill
            state={isAsking ? 'connecting' : configured ? 'connected' : 'idle'}
            label={isAsking ? t('Checking…') : configured ? t('Connected') : t('Not set up')}
          />
          <IconButton
            small
            icon={RefreshCw}
            title={t('Check again')}
            ariaLabel={t('Check connection again')}
            onClick={ask}
          />
        </span>
      }
    >
      <p className="sd-hint">
        {fillSlots(
          t(
            'Posts publish via a {a} running 24/7 on Railway, Render, or Fly.io, so your PC can be off and videos still go out on schedule. Data (posts, tags, connections) lives in {b}.',
          ),
          { a: <b>{t('cloud service')}</b>, b: <b translate="no">Supabase</b> },
        )}
      </p>
      <Steps
        steps={[
          {
            title: project,
            detail: t('supabase.com → New project'),
            action: <OpenLink step={project} href="https://supabase.com/dashboard" />,
          },
          {
            title: t('Run the SQL schema'),
            detail: t('Dashboard → SQL Editor → paste supabase-schema.sql → Run'),
            action: <CopyButton value={SQL_NOTE} title={t('Copy the SQL note')} />,
          },
          {
            title: publisher,
            detail: t(
              'Push scheduler-service/ to Railway, Render, or Fly.io. Set SUPABASE_URL + SUPABASE_KEY (secret key) env vars.',
            ),
            action: <OpenLink step={publisher} href="https://railway.com" />,
          },
          {
            title: t('Enter your project credentials below'),
            detail: t('The publishable key (not a secret one) is safe to store here.'),
          },
        ]}
      />
      <Field label={t('Supabase project URL')}>
        <input
          className="ui-input sd-mono"
          spellCheck={false}
          placeholder={verbatim('https://xxxxxxxx.supabase.co')}
          value={url}
          onChange={event => setUrl(event.target.value)}
        />
      </Field>
      <Field
        label={t('Publishable key')}
        hintInline={t('Found in Supabase Dashboard → Settings → API Keys. An older "anon" key works too.')}
      >
        <SecretInput
          saved={configured}
          placeholder={verbatim('sb_publishable_…')}
          value={key}
          onChange={setKey}
        />
      </Field>
      <div className="sd-line">
        <button type="button" className="ui-btn" disabled={isSaving} onClick={test}>
          {isSaving ? t('Testing connection…') : t('Test & save')}
        </button>
        <ToldLine told={told} />
      </div>
      {grant && (
        <CopyField
          label={t(
            "Supabase keeps its new tables closed. Run this in your project's SQL Editor, then try again:",
          )}
          value={grant}
          name={t('SQL command')}
          copyText
        />
      )}
      {configured && savedUrl && (
        <p className="sd-hint">
          {fillSlot(t('Connected to {x}'), <code>{savedUrl.replace(/^https:\/\//, '')}</code>)}
        </p>
      )}
    </SectionCard>
  );
}
