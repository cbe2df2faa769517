export interface SocketOptions {
  channels: readonly string[];
  handshakeMs: number;
  /** After so much silence the other side is asked for a sign of life ... */
  pingMs: number;
  /** ... and after so much the connection is given up. */
  dropMs: number;
  onConnected: () => void;
  onEvent: (name: string, data: unknown) => void;
  onError: (message: string) => void;
  onClose: (code: number, reason: string) => void;
}
export interface ChatSocket {
  end(): void;
}
