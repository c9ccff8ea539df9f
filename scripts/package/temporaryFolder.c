// A library of the installer: see rights.nsh. It needs no other one.
#include <stddef.h>

// $TEMP among the variables of NSIS, which have all the same length. $0 is the first.
enum { TEMP = 25 };

__declspec(dllexport) void setTemp(void *window, int length, wchar_t *variables) {
  (void)window;
  for (int at = 0; at < length; at++) variables[TEMP * length + at] = variables[at];
}
