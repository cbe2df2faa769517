/**
 * Posts for four social platforms, kept in the streamer's own database. A service outside this system publishes those
 * in the queue at their time.
 */

export const SCHEDULER_PLATFORMS = ['youtube', 'instagram', 'tiktok', 'twitter'] as const;
export type SchedulerPlatform = (typeof SCHEDULER_PLATFORMS)[number];

/** What a platform gets of a post. Each one uses the fields that it knows. */
export interface PostPlatformOptions {
  enabled: boolean;
  /** Empty where the post's own is meant. */
  title?: string;
  description?: string;
  caption?: string;
  tweet?: string;
  tags?: string[];
  visibility?: 'public' | 'unlisted' | 'private';
  mediaType?: 'post' | 'reel' | 'story';
  privacy?: 'public' | 'friends' | 'private';
  /** YouTube's number of a category. */
  categoryId?: string;
  /** A picture as a data address. */
  thumbnail?: string | null;
}

/** An hour of the week, as "Friday" and "18:30". */
export interface WeekSlot {
  dayOfWeek: string;
  time: string;
}

export type PostStatus = 'scheduled' | 'draft' | 'published' | 'failed' | 'processing';

export interface ScheduledPost {
  /** Missing until it is stored. */
  id?: string;
  status: PostStatus;
  title: string;
  description: string;
  videoPath: string | null;
  videoUrl: string | null;
  thumbnail: string | null;
  contentCategory: string;
  contentType: string;
  platforms: Partial<Record<SchedulerPlatform, PostPlatformOptions>>;
  scheduleType: 'now' | 'specific' | 'best';
  scheduledAt: number | null;
  bestTimeResult: BestTimeAnswer | null;
  /** Null where a choice was taken back. */
  selectedSlots: Partial<Record<SchedulerPlatform, WeekSlot | null>>;
  perPlatformScheduledAt: Partial<Record<SchedulerPlatform, string>>;
  publishResults: Partial<Record<SchedulerPlatform, { ok?: boolean; error?: string }>>;
  error: string | null;
  publishedAt: number | null;
  createdAt: number | null;
  updatedAt: number | null;
}

export interface BestTimeSlot extends WeekSlot {
  score: number;
  /** In percent. */
  confidence: number;
  dataQuality: string;
  audienceActivity: string;
  competitionLevel: string;
  reasoning: string;
  layerBreakdown?: {
    historicalPerformance?: string;
    audienceAvailability?: string;
    algorithmPrior?: string;
  };
}

/** As a language model wrote it: anything may be missing. */
export interface BestTimeAnswer {
  platforms?: {
    platform: string;
    top3?: BestTimeSlot[];
    alternatives?: (WeekSlot & { score: number; tradeoff: string })[];
    platformInsight?: string;
    dataConfidenceSummary?: string;
    tagSuggestions?: string[];
  }[];
  crossPlatformStrategy?: string;
  postingOrder?: { platform: string; offsetHours: number; rationale: string }[];
  summary?: string;
  dataQualityNote?: string;
}

/** One hour of the week on one platform, as the app rates it by itself. */
export interface ScoredSlot {
  /** 0 is Sunday. */
  dayOfWeek: number;
  hour: number;
  score: number;
  confidence: number;
  dataQuality: 'high' | 'medium' | 'low';
  layers: {
    historical: { score: number | null; posts: number; slotN: number };
    availability: { score: number | null; source: 'instagram_api' | null };
    prior: number;
  };
}

export interface SchedulerConnection {
  connected: boolean;
  username: string;
  /** Masked. */
  accessToken?: string;
  refreshToken?: string;
}

export interface SchedulerSettings {
  timezone: string;
  contentCategory: string;
  defaultAutoSchedule: boolean;
  /** Masked; "" without one. */
  claudeApiKey: string;
}

export interface SchedulerData {
  queue: ScheduledPost[];
  drafts: ScheduledPost[];
  /** Published or failed. */
  history: ScheduledPost[];
  savedTags: Partial<Record<SchedulerPlatform, string[]>>;
  connections: Partial<Record<SchedulerPlatform, SchedulerConnection>>;
  settings: SchedulerSettings;
}

export interface UploadJob {
  status: 'uploading' | 'done' | 'error';
  /** In whole percent. */
  progress: number;
  url: string | null;
  key: string | null;
  error: string | null;
  fileName: string;
  fileSize: number;
}

/** `uploadJob`: the upload of a video that the post gets once it is up, unless it is saved without that before. */
type Post = { post: ScheduledPost; uploadJob?: string };
type Done = { ok: true };

export interface VideoSchedulerRoutes {
  'GET /api/video-scheduler': {
    answer: { ok: true; supabaseConfigured: boolean; data: SchedulerData };
  };
  /** Into the queue, or the drafts. */
  'POST /api/video-scheduler/post': {
    body: Post & { target: 'queue' | 'draft' };
    answer: Done & { post: ScheduledPost | null };
  };
  /** Null when there is no such post. */
  'PUT /api/video-scheduler/post/:id': { body: Post; answer: Done & { post: ScheduledPost | null } };
  'DELETE /api/video-scheduler/post/:id': { answer: Done };
  'POST /api/video-scheduler/post/:id/move': {
    body: { target: 'queue' | 'draft' | 'history' };
    answer: Done & { post: ScheduledPost | null };
  };
  /** Always refused: the service does that. */
  'POST /api/video-scheduler/post/:id/publish': { answer: Done };

  'POST /api/video-scheduler/best-time': {
    body: {
      apiKey?: string;
      model?: string;
      title?: string;
      description?: string;
      tags?: string[];
      platforms?: { platform: string; enabled: boolean; [option: string]: unknown }[];
      contentCategory?: string;
      contentType?: string;
      timezone?: string;
      forceRefresh?: boolean;
    };
    answer: Done & {
      result: BestTimeAnswer & { cached: boolean; scoredSlots: { [platform: string]: ScoredSlot[] } };
    };
  };
  'GET /api/video-scheduler/analytics/status': {
    answer: Done & {
      status: {
        platforms: { [platform: string]: { fetchedAt: number; ageDays: number; stale: boolean } };
        perfHistoryCounts: Record<SchedulerPlatform, number>;
      };
    };
  };
  'POST /api/video-scheduler/analytics/instagram': {
    body: { igUserId: string };
    answer: Done & { grid: readonly (readonly number[])[] };
  };
  /** The figures of each weekday, 0 is Sunday. */
  'POST /api/video-scheduler/analytics/youtube': {
    body: { startDate?: string; endDate?: string };
    answer: Done & {
      dayScores: { [day: number]: { views: number; watchTime: number; avgViewPct: number } };
    };
  };
  /** `velocityScore`: how a post did, 1 being the channel's average. */
  'POST /api/video-scheduler/performance/record': {
    body: { platform: SchedulerPlatform; postedAt: string; velocityScore: number };
    answer: Done;
  };

  'GET /api/video-scheduler/tags/:platform': { query: { q?: string }; answer: Done & { tags: string[] } };
  'POST /api/video-scheduler/tags/:platform': { body: { tags: string[] }; answer: Done & { tags: string[] } };
  'POST /api/video-scheduler/settings': { body: { settings: Partial<SchedulerSettings> }; answer: Done };
  'POST /api/video-scheduler/connections': {
    body: {
      platform: Exclude<SchedulerPlatform, 'youtube'>;
      connected: boolean;
      username: string;
      accessToken: string;
      refreshToken?: string;
    };
    answer: Done;
  };

  'GET /api/video-scheduler/supabase-config': { answer: Done & { configured: boolean; url: string } };
  /** Tried before it is kept, like the one below. */
  'POST /api/video-scheduler/supabase-config': {
    body: { supabaseUrl: string; supabaseKey: string };
    answer: Done;
  };
  'GET /api/video-scheduler/r2-config': {
    answer: Done & { configured: boolean; bucketName: string; publicUrl: string };
  };
  'POST /api/video-scheduler/r2-config': {
    body: {
      r2AccountId: string;
      r2AccessKeyId: string;
      r2SecretAccessKey: string;
      r2BucketName: string;
      r2PublicUrl?: string;
    };
    answer: Done;
  };

  /** Opens the system's dialog: no page learns where a file lies on this PC. */
  'POST /api/video-scheduler/upload/pick': {
    answer: { canceled: true } | (Done & { jobId: string; fileName: string; fileSize: number });
  };
  'POST /api/video-scheduler/upload/start': {
    body: { filePath: string; fileName?: string };
    answer: Done & { jobId: string; fileName: string; fileSize: number };
  };
  'GET /api/video-scheduler/upload/progress/:jobId': { answer: Done & UploadJob };
  /** The upload itself goes on. */
  'DELETE /api/video-scheduler/upload/:jobId': { answer: Done };
}
