import { toast } from '../../components/layers/index.ts';
import { isUnreached } from '../../services/api.ts';

/** Shows why a request failed, which the app tells in a sentence, and answers null then. */
export const orToast = <Answer>(request: Promise<Answer>, noAnswer?: string): Promise<Answer | null> =>
  request.catch((error: Error) => {
    toast.error((isUnreached(error) && noAnswer) || error.message);
    return null;
  });
