/** The listener, whose failure is reported and stops nobody else. */
export const guarded =
  <Values extends unknown[]>(listener: (...values: Values) => void) =>
  (...values: Values) => {
    try {
      listener(...values);
    } catch (failure) {
      reportError(failure);
    }
  };
