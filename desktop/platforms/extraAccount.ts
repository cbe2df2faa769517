/** One of the streamer's accounts beside the first one of its platform. */
export interface ExtraAccountRow {
  /** Of its connection in the Sendaro account. What is read there carries it as `channelId`. */
  id: string;
  platform: string;
  name: string;
  login: string;
  /** The platform's own id of the channel. */
  accountId: string;
  /** The platform's app that its keys are made for; empty when they name none. */
  clientId: string;
}
