#pragma once
#include <windows.h>

/** How it ends. Installers and the core know these numbers. */
enum Outcome : DWORD {
  DONE = 0,
  FAILED = 1,
  NO_RIGHTS = 2,
  NO_DRIVER = 3,
  WINDOWS_ON_ARM = 4,
  PROTECTED_PRINTING = 5,
  REFUSED = ERROR_CANCELLED,
};

/** Why this computer can't have the printer, or `DONE`. Nobody needs to be asked for rights before. */
Outcome obstacle();

/** Both need the rights of an administrator, and tell in the log what they have done. */
Outcome installPrinter();
Outcome removePrinter();
