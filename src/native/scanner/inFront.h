// Where the driver's windows come up. They belong to this process, the program's window to the browser, and neither may
// be trusted to answer.
#pragma once
#include <windows.h>
#include <vector>

/** The program's window, above which the driver's stay; none when it isn't known. */
inline HWND programWindow;

/**
 * The core starts this process hidden, so that no console comes up. Windows hides its first window with a title bar too,
 * whoever opens it: this one takes the place of the driver's.
 */
inline void spendHiddenWindow() {
  constexpr int OUT_OF_SIGHT = -32000;
  const HWND window = CreateWindowExW(WS_EX_TOOLWINDOW | WS_EX_NOACTIVATE, L"STATIC", nullptr, WS_OVERLAPPEDWINDOW,
                                      OUT_OF_SIGHT, OUT_OF_SIGHT, 0, 0, nullptr, nullptr, nullptr, nullptr);
  ShowWindow(window, SW_SHOWNORMAL);
  DestroyWindow(window);
}

/** The parent for the driver's windows: a point in the middle of the program's, since many drivers centre theirs on it. */
inline HWND makeParent() {
  RECT place;
  if (!programWindow || IsIconic(programWindow) || !GetWindowRect(programWindow, &place))
    SystemParametersInfoW(SPI_GETWORKAREA, 0, &place, 0);
  return CreateWindowExW(WS_EX_TOOLWINDOW, L"STATIC", L"Ostrel PDF", WS_POPUP, (place.left + place.right) / 2,
                         (place.top + place.bottom) / 2, 0, 0, nullptr, nullptr, nullptr, nullptr);
}

/**
 * Windows lets a program come to the front while it has the keyboard. That is the browser, where the user has just
 * clicked: the parent takes it over, and the driver's window from it.
 */
inline void takeKeyboard(HWND parent) {
  const HWND front = GetForegroundWindow();
  if (!front || IsHungAppWindow(front)) return;
  const DWORD other = GetWindowThreadProcessId(front, nullptr);
  AttachThreadInput(GetCurrentThreadId(), other, TRUE);
  SetForegroundWindow(parent);
  AttachThreadInput(GetCurrentThreadId(), other, FALSE);
  // The windows of many drivers belong to a program that these start.
  AllowSetForegroundWindow(ASFW_ANY);
}

struct Covered { bool isBelow; std::vector<HWND> windows; };
inline BOOL CALLBACK lookForCovered(HWND window, LPARAM given) {
  auto &covered = *reinterpret_cast<Covered *>(given);
  DWORD process = 0;
  GetWindowThreadProcessId(window, &process);
  if (window == programWindow) covered.isBelow = true;
  else if (covered.isBelow && process == GetCurrentProcessId() && IsWindowVisible(window)) covered.windows.push_back(window);
  return TRUE;
}

/**
 * Keeps the driver's windows above the program's, which the user may still click. If they were owned by it, Windows would
 * have both wait for each other's input: a driver that hangs would take all open documents with it.
 */
inline DWORD WINAPI stayAbove(void *) {
  constexpr UINT ONLY_ORDER = SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE | SWP_NOOWNERZORDER | SWP_ASYNCWINDOWPOS;
  for (;; Sleep(200)) {
    if (GetForegroundWindow() != programWindow) continue;
    Covered covered{};
    EnumWindows(lookForCovered, reinterpret_cast<LPARAM>(&covered));
    // The lowest one first, to keep their order. A program without the keyboard may raise a window only this way.
    for (auto window = covered.windows.rbegin(); window != covered.windows.rend(); ++window)
      for (const HWND place : {HWND_TOPMOST, HWND_NOTOPMOST}) SetWindowPos(*window, place, 0, 0, 0, 0, ONLY_ORDER);
  }
}
