import { useEffect, useState } from 'react';
import { verbatim } from '#shared/msg.ts';
import {
  ConnectionStatePill,
  Field,
  SecretInput,
  SectionCard,
  ToldLine,
} from '../../../components/controls/index.ts';
import { ExternalLink, fillSlot } from '../../../components/widgets/index.ts';
import { t } from '../../../i18n/index.ts';
import { apiRequest } from '../../../services/api.ts';
import { useAnswer } from '../../../services/useAnswer.ts';
import { Steps } from './Steps.tsx';
import { useSaving } from './useSaving.ts';

const EMPTY = { r2AccountId: '', r2AccessKeyId: '', r2SecretAccessKey: '' };

/** Where the videos lie that posts are made of. */
export function StorageCard() {
  const { value, ask } = useAnswer(() => apiRequest('GET /api/video-scheduler/r2-config'));
  const { isSaving, told, save } = useSaving();
  const [typed, setTyped] = useState<Partial<typeof EMPTY & { r2BucketName: string; r2PublicUrl: string }>>(
    {},
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: once.
  useEffect(() => void ask(), []);
  const { configured = false, bucketName = '', publicUrl = '' } = value ?? {};
  const fields = { ...EMPTY, r2BucketName: bucketName, r2PublicUrl: publicUrl, ...typed };

  const keyForm = configured ? t('Saved. Type to replace it') : verbatim('0123456789abcdef…');
  const box = (name: keyof typeof fields, placeholder: string) => (
    <input
      className="ui-input sd-mono"
      spellCheck={false}
      placeholder={placeholder}
      value={fields[name]}
      onChange={event => setTyped({ ...typed, [name]: event.target.value })}
    />
  );
  async function test() {
    const isConnected = await save(async () => {
      await apiRequest('POST /api/video-scheduler/r2-config', { body: fields });
      return t('R2 connected! Large video uploads are now enabled.');
    });
    if (isConnected) await ask();
  }

  return (
    <SectionCard
      title={t('Video storage (Cloudflare R2)')}
      action={
        <ConnectionStatePill
          state={configured ? 'connected' : 'idle'}
          label={configured ? t('Connected') : t('Not set up')}
        />
      }
    >
      <p className="sd-hint">
        {fillSlot(
          t('Free tier: {x} Videos upload in 10 MB chunks: a 50 GB file uses only 10 MB of RAM at a time.'),
          <b>{t('10 GB storage, zero egress fees.')}</b>,
        )}{' '}
        {t('Videos of deleted posts stay in the bucket until you delete them at Cloudflare.')}
      </p>
      <Steps
        steps={[
          {
            title: t('Create a public bucket under R2 on Cloudflare'),
            detail: (
              <ExternalLink href="https://dash.cloudflare.com">
                {verbatim('dash.cloudflare.com')}
              </ExternalLink>
            ),
          },
          { title: t('R2 → Manage R2 API Tokens → Create Token (Object Read & Write)') },
          { title: t('Copy your Account ID from the R2 overview page') },
          { title: t('Enter all credentials below') },
        ]}
      />
      <div className="scheduler-grid">
        <Field label={t('Account ID')}>{box('r2AccountId', keyForm)}</Field>
        <Field label={t('Access key ID')}>{box('r2AccessKeyId', keyForm)}</Field>
        <Field label={t('Secret access key')}>
          <SecretInput
            saved={configured}
            value={fields.r2SecretAccessKey}
            onChange={r2SecretAccessKey => setTyped({ ...typed, r2SecretAccessKey })}
          />
        </Field>
        <Field label={t('Bucket name')}>{box('r2BucketName', verbatim('my-videos'))}</Field>
        <Field label={t('Public URL / custom domain')}>
          {box('r2PublicUrl', verbatim('https://pub-….r2.dev'))}
        </Field>
      </div>
      <div className="sd-line">
        <button type="button" className="ui-btn" disabled={isSaving} onClick={test}>
          {isSaving ? t('Testing…') : t('Test & save R2')}
        </button>
        <ToldLine told={told} />
      </div>
    </SectionCard>
  );
}
