import type { BugPicture } from '#shared/contract/bugReports.ts';
import { apiRequest } from '../../services/api.ts';

export interface BugReport {
  tried: string;
  message: string;
  /** Empty for an account, which has one. */
  email: string;
  /** The ids of its pictures. */
  files: string[];
}

/** How a report leaves. Both fail with a sentence for whoever reports. */
export interface BugTransport {
  upload: (picture: File) => Promise<BugPicture>;
  send: (report: BugReport) => Promise<{ id?: number }>;
}

export const idOf = (picture: BugPicture) => String(typeof picture === 'object' ? picture.id : picture);

/** From the app, which adds what helps to find the problem. */
export const appBugTransport = (includeLog: boolean): BugTransport => ({
  async upload(picture) {
    const { file } = await apiRequest('POST /api/bug-report/files', {
      query: { name: picture.name || 'picture.png' },
      headers: { 'content-type': 'application/octet-stream' },
      rawBody: picture,
    });
    return file;
  },
  send: report => apiRequest('POST /api/bug-report', { body: { ...report, includeLog } }),
});
