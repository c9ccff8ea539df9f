export interface ErrorDescription {
  message: string;
  /** The call stack, then the error that caused this one. */
  detail?: string;
}

/** What the journal says of anything that was thrown. An error can be its own cause, hence the limit. */
export function describeError(thrown: unknown, causesLeft = 4): ErrorDescription {
  if (!(thrown instanceof Error)) return { message: typeof thrown === 'string' ? thrown : plainText(thrown) };
  const cause = thrown.cause !== undefined && causesLeft > 0 ? describeError(thrown.cause, causesLeft - 1) : undefined;
  const detail = [callStack(thrown), cause && `    cause : ${cause.message}`, cause?.detail].filter(Boolean).join('\n');
  return { message: `${thrown.name}: ${thrown.message}`, ...(detail && { detail }) };
}

/** The stack text begins with the message, which can have several lines. */
function callStack({ message, stack = '' }: Error) {
  const messageEnd = stack.includes(message) ? stack.indexOf(message) + message.length : 0;
  const firstCall = stack.indexOf('\n', messageEnd) + 1;
  return firstCall > 0 ? stack.slice(firstCall) : '';
}

function plainText(value: unknown): string {
  try {
    return JSON.stringify(value) ?? String(value);
  } catch {
    return String(value);
  }
}
