/** An adapter's no to a moderation request. Whatever else it throws counts as a failed attempt. */
export class ModError extends Error {
  /** For the HTTP answer. */
  readonly status: number;
  /** For the moderation log; null when nothing was attempted. */
  readonly logMessage: string | null;

  constructor(status: number, message: string, logMessage: string | null) {
    super(message);
    this.status = status;
    this.logMessage = logMessage;
  }
}

/** The request can't even be attempted: nobody is signed in, an id is missing, no chat is live. */
export const refuse = (status: number, message: string) => new ModError(status, message, null);

/** The platform was asked and said no. */
export const failed = (status: number, message: string, logMessage = message) =>
  new ModError(status, message, logMessage);
