// The way to the drivers: Windows' source manager hands each call on to one. Their names come in here, which may have any
// letters, and no end.
#pragma once
#include <windows.h>
#include <cstring>
#include <string>
#include "twain.h"

inline TwEntry entry;
constexpr WORD LANGUAGE_OF_USER = 0xffff, FRANCE = 33;
inline TwIdentity program = {0, {1, 0, LANGUAGE_OF_USER, FRANCE, "1.0"}, 1, 9, DG_CONTROL | DG_IMAGE,
                             "Ostrel", "Ostrel PDF", "Ostrel PDF"};
/** The driver that is asked. */
inline TwIdentity source;

inline WORD askManager(WORD data, WORD message, void *value) {
  return entry(&program, nullptr, DG_CONTROL, data, message, value);
}
inline WORD askSource(DWORD group, WORD data, WORD message, void *value) {
  return entry(&program, &source, group, data, message, value);
}

/** Why the last call to a driver, or to the manager itself, has failed. */
inline WORD conditionOf(TwIdentity *asked) {
  TwStatus status{};
  return entry(&program, asked, DG_CONTROL, DAT_STATUS, MSG_GET, &status) == TWRC_SUCCESS ? status.condition : 0;
}

/** The newer manager comes with drivers, the other one with Windows. Neither is taken from any other folder. */
inline bool openManager(HWND parent) {
  wchar_t system[MAX_PATH], windows[MAX_PATH];
  if (!GetSystemDirectoryW(system, MAX_PATH) || !GetSystemWindowsDirectoryW(windows, MAX_PATH)) return false;
  // Drivers look for their libraries in the present folder too, which may be one of downloads.
  SetCurrentDirectoryW(system);
  const std::wstring files[] = {std::wstring(system) + L"\\TWAINDSM.dll", std::wstring(windows) + L"\\twain_32.dll",
                                std::wstring(system) + L"\\twain_32.dll"};
  for (const auto &file : files) {
    const HMODULE library = LoadLibraryExW(file.c_str(), nullptr, LOAD_WITH_ALTERED_SEARCH_PATH);
    if (!library) continue;
    entry = reinterpret_cast<TwEntry>(reinterpret_cast<void *>(GetProcAddress(library, "DSM_Entry")));
    if (entry && askManager(DAT_PARENT, MSG_OPENDSM, &parent) == TWRC_SUCCESS) return true;
  }
  return false;
}

/** Of the source, without blanks around it. */
inline std::wstring sourceName() {
  constexpr int MOST = sizeof(TwText);
  constexpr auto BLANKS = L" \t\u00a0";
  wchar_t letters[MOST];
  const auto size = static_cast<int>(strnlen(source.product, MOST));
  const std::wstring name(letters, size ? MultiByteToWideChar(CP_ACP, 0, source.product, size, letters, MOST) : 0);
  const auto start = name.find_first_not_of(BLANKS);
  return start == std::wstring::npos ? L"" : name.substr(start, name.find_last_not_of(BLANKS) + 1 - start);
}

/** Calls `isWanted` for each source, until it returns true. */
template <typename IsWanted> bool findSource(IsWanted isWanted) {
  WORD message = MSG_GETFIRST;
  for (int most = 1'000; most && askManager(DAT_IDENTITY, message, &source) == TWRC_SUCCESS; most--, message = MSG_GETNEXT)
    if (isWanted()) return true;
  return false;
}
