/** What the application has to know of a failure. */
type FailureKind =
  | 'refused'
  | 'tooLong'
  | 'busy'
  /** It may take the photos in another form. */
  | 'photoForm'
  | 'noPhotos'
  /** No model has taken the question, which has cost nothing. */
  | 'unasked'
  | 'other';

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
  /** When it says so, by its own clock. */
  date?: string;
}

export interface AskedModel {
  name: string;
  hasKey: boolean;
  hasPhotos: boolean;
}

/** How much is read of what a service says. Some repeat the whole question behind it, and a broken one finds no end. */
export const longestReason = 2000;

const emptyAccount =
  /insufficient.?(?:quota|balance|funds|credit)|current quota|balance|arrear|billing|free.?tier|欠费|余额|额度/i;
const objection =
  /content.?(?:filter|policy|exists.?risk)|high.?risk|inappropriate|inspection|sensitive.?(?:content|info|topic|word)|moderation|flagged|敏感|违规|不合规/i;
const tooLong =
  /context.?(?:length|window|size)|too (?:long|large|many tokens)|(?:maximum|input|prompt).{0,30}(?:tokens|length)|exceed.{0,40}(?:tokens?|length)|length of the (?:messages|prompt|input)|size.{0,20}exceed|[超过太]长|超[过出].{0,20}(?:长度|上限|限制)/i;
const photoForm =
  /base64|(?:image|photo|picture|图[片像]).{0,40}(?:format|decod|pars|格式|解析|解码)|(?:format|decode|parse|invalid|格式|解析).{0,20}(?:image(?!_url)|photo|picture|图[片像])/i;
const noPhotos = /image|vision|multi.?modal|must be a string|expected (?:a )?string/i;
const unknownModel = /model\b.{0,80}\b(?:not|unknown|invalid)\b|(?:no such|unknown|invalid).{0,9} model|模型不存在/is;

/** Puts into words why the service gives no answer, so that whoever reads the terminal knows what to change. */
export function explainRefusal(reply: ServiceReply, model: AskedModel): ModelFailure {
  const { status, text: said } = reply;
  const text = said.slice(0, longestReason);
  const place = status === 200 ? 'an error within the answer' : `status ${status}`;
  const failure = (words: string, kind?: FailureKind) =>
    new ModelFailure(`${words} (${place})`, kind, secondsIn(reply));
  if (status === 402 || emptyAccount.test(text)) {
    return failure('the account with the model service is empty', 'unasked');
  }
  if (status === 429) return failure('the model service is asked too much', 'busy');
  if (status === 401) {
    return failure(
      model.hasKey ? 'the model service refuses the key in MODEL_API_KEY' : 'the model service wants a MODEL_API_KEY',
      'unasked',
    );
  }
  if (objection.test(text)) return failure('the model service objects to the question', 'refused');
  if (status === 413 || tooLong.test(text)) return failure('the question is too long for the model', 'tooLong');
  if (model.hasPhotos && photoForm.test(text)) return failure('the model service can not read the photos', 'photoForm');
  if (model.hasPhotos && noPhotos.test(text)) {
    return failure(`the model "${model.name}" takes no photos; name one that does in MODEL_VISION_NAME`, 'noPhotos');
  }
  if (unknownModel.test(text)) return failure(`the model service knows no model "${model.name}"`, 'unasked');
  if (status === 403) return failure('the model service does not let this key or place in', 'unasked');
  if (status > 200 && status < 400)
    return failure('MODEL_BASE_URL leads elsewhere; it may have to begin with "https://"', 'unasked');
  if (status === 404 || status === 405) {
    return failure('no model answers at MODEL_BASE_URL, which often ends in "/v1"', 'unasked');
  }
  // So says a gateway with no model behind it.
  return failure('the model service has failed', status === 502 || status === 503 ? 'unasked' : 'other');
}

const networkFailures: Readonly<Record<string, string>> = {
  ECONNREFUSED: 'nothing answers at MODEL_BASE_URL; is the model service running?',
  ECONNRESET: 'the connection to the model service broke',
  ENOTFOUND: 'there is no network, or MODEL_BASE_URL names an address that does not exist',
  EAI_AGAIN: 'there is no network',
  EPROTO: 'MODEL_BASE_URL may have to begin with "http://"',
  SyntaxError: 'what answers at MODEL_BASE_URL is no model; the address often ends in "/v1"',
};

const noConnection = /^(?:ECONNREFUSED|ENOTFOUND|EAI_AGAIN|EPROTO|EHOSTUNREACH|ENETUNREACH|ETIMEDOUT)$/;

/** The failure of a request or of reading its answer. */
export function explainError(error: unknown): ModelFailure {
  if (error instanceof ModelFailure) return error;
  const { name, code = name } = error as NodeJS.ErrnoException;
  const words = networkFailures[code] ?? 'the model service can not be asked';
  return new ModelFailure(`${words} (${code})`, noConnection.test(code) ? 'unasked' : 'other');
}

/** The header names seconds or a moment. */
function secondsIn({ retryAfter, date }: ServiceReply): number | null {
  if (!retryAfter) return null;
  const seconds = Number(retryAfter);
  const now = date ? Date.parse(date) : Date.now();
  const left = Number.isNaN(seconds) ? (Date.parse(retryAfter) - now) / 1000 : seconds;
  return left > 0 ? Math.ceil(left) : null;
}
