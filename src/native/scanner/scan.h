// The pages of one scan, which its user starts in the driver's window.
#pragma once
#include <windows.h>
#include <string>
#include "answer.h"
#include "manager.h"
#include "savePage.h"

/** What the user can do about it; nothing when that isn't known. */
inline const char *adviceFor(WORD condition) {
  switch (condition) {
    case TWCC_PAPERJAM:
      return french("Bourrage papier : retirez la feuille coincée dans le scanner, puis recommencez.");
    case TWCC_PAPERDOUBLEFEED:
      return french("Le scanner n’a pas pu prendre la feuille suivante, ou en a pris plusieurs à la fois : remettez le paquet en place, puis recommencez.");
    case TWCC_CHECKDEVICEONLINE:
      return french("Le scanner ne répond pas : vérifiez qu’il est branché et allumé.");
    case TWCC_MAXCONNECTIONS:
      return french("Le scanner est occupé, peut-être par un autre programme ou un autre poste. Réessayez dans un instant.");
    case TWCC_INTERLOCK:
      return french("Le capot du scanner est ouvert : fermez-le, puis recommencez.");
    case TWCC_LOWMEMORY:
      return french("La page est trop grande pour le pilote du scanner : choisissez une résolution plus basse, ou des niveaux de gris.");
    default:
      return nullptr;
  }
}

inline Answer failedAfter(WORD condition) {
  const char *advice = adviceFor(condition);
  return failure(advice ? advice : french("Le pilote du scanner n’a pas donné la page suivante : vérifiez le scanner, puis recommencez."));
}

/** `asked` is a driver, or nothing for the manager. */
inline Answer notUsable(TwIdentity *asked) {
  return conditionOf(asked) == TWCC_MAXCONNECTIONS ? failedAfter(TWCC_MAXCONNECTIONS) : status("NOOPEN");
}

/** In the language of Windows. */
inline Answer notWritten(DWORD reason) {
  wchar_t text[512];
  const DWORD how = FORMAT_MESSAGE_FROM_SYSTEM | FORMAT_MESSAGE_IGNORE_INSERTS | FORMAT_MESSAGE_MAX_WIDTH_MASK;
  const std::wstring_view sentence(text, FormatMessageW(how, nullptr, reason, 0, text, 512, nullptr));
  return failure(utf8(sentence.substr(0, sentence.find_last_not_of(L' ') + 1)));
}

/** -1 stands for all that the user has put into the feeder, where some drivers stop after a page. */
inline void askForAllPages() {
  const HANDLE value = GlobalAlloc(GHND, sizeof(TwOneValue));
  if (!value) return;
  *static_cast<TwOneValue *>(GlobalLock(value)) = {TWTY_INT16, MAXDWORD};
  GlobalUnlock(value);
  TwCapability count = {CAP_XFERCOUNT, TWON_ONEVALUE, value};
  askSource(DG_CONTROL, DAT_CAPABILITY, MSG_SET, &count);
  GlobalFree(value);
}

/** The core takes this file away when the user stops, and the folder with it when his window is gone. */
inline bool isStopped(const std::wstring &folder) {
  return GetFileAttributesW((folder + L"\\en-cours").c_str()) == INVALID_FILE_ATTRIBUTES;
}

/** Waits until the user scans, which is true, or stops, or closes the driver's window. */
inline bool isScanAsked(HWND parent, const std::wstring &folder) {
  // Some managers tell it only with the next message, whatever that is.
  SetTimer(parent, 1, 200, nullptr);
  MSG message;
  // As old drivers know them: these may read the letters that the user types.
  while (GetMessageA(&message, nullptr, 0, 0) > 0) {
    if (message.message == WM_TIMER && isStopped(folder)) return false;
    TwEvent event = {&message, 0};
    if (askSource(DG_CONTROL, DAT_EVENT, MSG_PROCESSEVENT, &event) != TWRC_DSEVENT) {
      TranslateMessage(&message);
      DispatchMessageA(&message);
    }
    if (event.message == MSG_XFERREADY) return true;
    if (event.message == MSG_CLOSEDSREQ) return false;
  }
  return false;
}

/** In pixels per metre, of the next page; 0 when the driver doesn't tell it. */
inline LONG nextResolution() {
  TwImageInfo info{};
  if (askSource(DG_IMAGE, DAT_IMAGEINFO, MSG_GET, &info) != TWRC_SUCCESS) return 0;
  return static_cast<LONG>((info.across.whole + info.across.fraction / 65536.0) / 0.0254 + 0.5);
}

inline Answer takePages(const std::wstring &folder) {
  TwPending pending{};
  WORD ended = TWRC_SUCCESS;
  int count = 0;
  do {
    const LONG perMetre = nextResolution();
    HANDLE picture = nullptr;
    const WORD result = askSource(DG_IMAGE, DAT_IMAGENATIVEXFER, MSG_GET, &picture);
    if (result == TWRC_CANCEL) break;
    if (result != TWRC_XFERDONE) {
      const WORD condition = conditionOf(&source);
      if (condition != TWCC_NOMEDIA) return failedAfter(condition);
      if (count) break;
      return status("empty");
    }
    wchar_t name[32];
    swprintf(name, 32, L"\\page%04d", ++count);
    const Saved saved = savePage(picture, perMetre, folder + name);
    if (saved == Saved::notWritten) return notWritten(GetLastError());
    if (saved == Saved::notAPicture) return failedAfter(0);
    writeLine("@page");
    pending = {};
    ended = askSource(DG_CONTROL, DAT_PENDINGXFERS, MSG_ENDXFER, &pending);
  } while (ended == TWRC_SUCCESS && pending.count && !isStopped(folder));
  // Some fail here after a good last page, and others since the next one is stuck already.
  const WORD condition = ended == TWRC_SUCCESS ? 0 : conditionOf(&source);
  return adviceFor(condition) ? failedAfter(condition) : status("ok");
}
