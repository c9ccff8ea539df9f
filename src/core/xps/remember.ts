/** The same function, which does nothing when it is asked for the same again at once. */
export function remember<Asked, Answer>(answer: (asked: Asked) => Answer): (asked: Asked) => Answer {
  let last: { asked: Asked; answer: Answer } | undefined;
  return asked => {
    if (!last || last.asked !== asked) last = { asked, answer: answer(asked) };
    return last.answer;
  };
}
