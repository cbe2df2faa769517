/*
 * Connects the scheduler to the streamer's Supabase project and R2 bucket, and runs the uploads
 * into that bucket. New credentials are handed to the account, and its failures come back to the
 * page as a 400 with the reason. An upload is started from the file dialog or from a path, after
 * which the page follows it by its job id.
 */
import { toText } from '#shared/settings/rules.ts';
import { R2Refusal } from '../../../connectors/r2.ts';
import { type SchedulerAccount, UPLOAD_KINDS, type Uploads } from '../../../features/videoScheduler/index.ts';
import { messageOf } from '../../../lib/messageOf.ts';
import { type Route, reply } from '../../router.ts';
import type { Ground } from '../../wiring/ground.ts';
import { BadRequest, createAnswering } from './answering.ts';

interface Deps extends Pick<Ground, 'shell' | 't'> {
  account: SchedulerAccount;
  uploads: Uploads;
}

/** The streamer's database and storage, and the videos that go there. */
export function mountSchedulerSetUpRoutes(route: Route, { shell, account, uploads, t }: Deps) {
  const answer = createAnswering({ t });
  const typed = (value: unknown) => toText(value).trim();

  // Gives the address but not the key. The page learns from configured that there is one.
  route('GET /api/video-scheduler/supabase-config', () => ({
    ok: true,
    configured: account.hasDatabase(),
    url: account.section().supabaseUrl,
  }));
  route('POST /api/video-scheduler/supabase-config', ({ body }) =>
    answer(async () => {
      const saved = account.section();
      // Compared with the saved address exactly, apart from spaces around it. The same project
      // written another way therefore needs its key typed again.
      const url = typed(body.supabaseUrl);
      // No page can send it back, and no other project gets to see it.
      const key = typed(body.supabaseKey) || (url === saved.supabaseUrl ? saved.supabaseKey : '');
      if (!url || !key) throw new BadRequest('supabaseUrl and supabaseKey are required');
      // A failed connection is put down to what was typed, so it becomes a 400 instead of the 500
      // that an unknown error would get.
      await account.useDatabase(url, key).catch(error => {
        throw new BadRequest(t('Connection failed: {error}', { error: t(messageOf(error)) }));
      });
      return {};
    }),
  );

  route('GET /api/video-scheduler/r2-config', () => ({
    ok: true,
    configured: account.hasStorage(),
    bucketName: account.section().r2BucketName,
    publicUrl: account.section().r2PublicUrl,
  }));
  route('POST /api/video-scheduler/r2-config', ({ body }) =>
    answer(async () => {
      const saved = account.section();
      // The account id and both keys fall back to the saved ones, because the page isn't given
      // them and can't send them again. The bucket name and public address are shown to the page,
      // so here a blank stays blank.
      const wanted = {
        accountId: typed(body.r2AccountId) || saved.r2AccountId,
        accessKeyId: typed(body.r2AccessKeyId) || saved.r2AccessKeyId,
        secretAccessKey: typed(body.r2SecretAccessKey) || saved.r2SecretAccessKey,
        bucketName: typed(body.r2BucketName),
        publicUrl: typed(body.r2PublicUrl),
      };
      // The public address may be left blank, so it is taken out before the check that the rest is
      // filled in.
      const { publicUrl: _, ...required } = wanted;
      if (!Object.values(required).every(Boolean)) {
        throw new BadRequest(
          t('Account ID, Access Key ID, Secret Access Key, and Bucket Name are all required'),
        );
      }
      await account.useStorage(wanted).catch(error => {
        // A refusal by R2 may carry a reason that can be shown as it is. Otherwise the general
        // message is used with the error's own text.
        const reason = error instanceof R2Refusal && error.reason;
        throw new BadRequest(
          reason ? t(reason) : t('R2 connection failed: {error}', { error: messageOf(error) }),
        );
      });
      return {};
    }),
  );

  route('POST /api/video-scheduler/upload/pick', () =>
    answer(async () => {
      // Comes before the dialog, so that nobody picks a video and then hears that there is no
      // storage to put it in.
      const storage = account.storage();
      const picked = await shell.dialogs.pickFiles({
        title: t('Pick the video to upload'),
        filters: [{ name: t('Videos'), extensions: UPLOAD_KINDS }],
      });
      // Closing the dialog is a normal answer and not an error. If several files come back, the
      // first is taken.
      return picked?.[0] ? uploads.start(storage, picked[0]) : { canceled: true as const };
    }),
  );
  route('POST /api/video-scheduler/upload/start', ({ body }) =>
    answer(async () => {
      const storage = account.storage();
      if (!toText(body.filePath)) throw new BadRequest('filePath required');
      const started = uploads.start(storage, toText(body.filePath), toText(body.fileName) || undefined);
      // A file that the uploads turn down is the request's fault, so it gets 400 and not 500.
      return started.catch(error => {
        throw new BadRequest(messageOf(error));
      });
    }),
  );
  route('GET /api/video-scheduler/upload/progress/:jobId', ({ params }) => {
    const job = uploads.get(params.jobId);
    return job ? { ok: true, ...job } : reply(404, { error: 'job not found' });
  });
  route('DELETE /api/video-scheduler/upload/:jobId', ({ params }) => {
    uploads.forget(params.jobId);
    return { ok: true };
  });
}
