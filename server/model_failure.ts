/** What the application has to know of a failure. */
type FailureKind = 'refused' | 'tooLong' | 'busy' | 'other';

/** Why there is no answer, in our own words: those of the service may hold its address or the key, and all is logged. */
export class ModelFailure extends Error {
  override readonly name = 'ModelFailure';

  constructor(
    words: string,
    readonly kind: FailureKind = 'other',
    /** Seconds after which the service wants to be asked again. */
    readonly retryAfter: number | null = null,
  ) {
    super(words);
  }
}

interface ServiceReply {
  /** 200 for an error that stands in the answer. */
  status: number;
  /** What the service says. */
  text: string;
  retryAfter?: string | null;
}

export interface AskedModel {
  name: string;
  hasKey: boolean;
  hasPhotos: boolean;
}

const emptyAccount = /insufficient.?(?:quota|balance|funds|credit)|current quota|balance|arrear|billing|欠费|余额/i;
const objection =
  /content.?(?:filter|policy|exists.?risk)|high.?risk|inappropriate|inspection|sensitive|moderation|flagged|敏感|违规|不合规/i;
const tooLong = /context.?(?:length|window|size)|too (?:long|large|many tokens)|maximum.{0,30}(?:tokens|length)/i;
const noPhotos = /image|vision|multi.?modal|must be a string|expected (?:a )?string/i;
const unknownModel = /model\b.{0,80}\b(?:not|unknown|invalid)\b|(?:no such|unknown|invalid).{0,9} model|模型不存在/is;

/** Puts into words why the service gives no answer, so that whoever reads the terminal knows what to change. */
export function explainRefusal({ status, text: said, retryAfter }: ServiceReply, model: AskedModel): ModelFailure {
  // Some repeat the whole question behind it.
  const text = said.slice(0, 2000);
  const place = status === 200 ? 'an error within the answer' : `status ${status}`;
  const failure = (words: string, kind?: FailureKind) =>
    new ModelFailure(`${words} (${place})`, kind, secondsIn(retryAfter));
  const isBusy = status === 429;
  if (status === 402 || emptyAccount.test(text)) {
    return failure('the account with the model service is empty', isBusy ? 'busy' : 'other');
  }
  if (isBusy) return failure('the model service is asked too much', 'busy');
  if (status === 401) {
    return failure(
      model.hasKey ? 'the model service refuses the key in MODEL_API_KEY' : 'the model service wants a MODEL_API_KEY',
    );
  }
  if (objection.test(text)) return failure('the model service objects to the question', 'refused');
  if (status === 413 || tooLong.test(text)) return failure('the question is too long for the model', 'tooLong');
  if (model.hasPhotos && noPhotos.test(text)) {
    return failure(`the model "${model.name}" takes no photos; name one that does in MODEL_VISION_NAME`);
  }
  if (unknownModel.test(text)) return failure(`the model service knows no model "${model.name}"`);
  if (status > 200 && status < 400)
    return failure('MODEL_BASE_URL leads elsewhere; it may have to begin with "https://"');
  if (status === 404 || status === 405) {
    return failure('no model answers at MODEL_BASE_URL, which often ends in "/v1"');
  }
  return failure('the model service has failed');
}

const networkFailures: Readonly<Record<string, string>> = {
  ECONNREFUSED: 'nothing answers at MODEL_BASE_URL; is the model service running?',
  ECONNRESET: 'the connection to the model service broke',
  ENOTFOUND: 'there is no network, or MODEL_BASE_URL names an address that does not exist',
  EAI_AGAIN: 'there is no network',
  EPROTO: 'MODEL_BASE_URL may have to begin with "http://"',
  SyntaxError: 'what answers at MODEL_BASE_URL is no model; the address often ends in "/v1"',
};

/** The failure of a request or of reading its answer. */
export function explainError(error: unknown): ModelFailure {
  if (error instanceof ModelFailure) return error;
  const { name, code = name } = error as NodeJS.ErrnoException;
  return new ModelFailure(`${networkFailures[code] ?? 'the model service can not be asked'} (${code})`);
}

/** The header names seconds or a moment. */
function secondsIn(retryAfter: string | null | undefined): number | null {
  if (!retryAfter) return null;
  const seconds = Number(retryAfter);
  const left = Number.isNaN(seconds) ? (Date.parse(retryAfter) - Date.now()) / 1000 : seconds;
  return left > 0 ? Math.ceil(left) : null;
}
