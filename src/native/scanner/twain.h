// The part of the TWAIN standard that a scanning program needs: no header of the compiler has it.
#pragma once
#include <windows.h>

#pragma pack(push, 2) // in 32 and in 64 bits

/** In the code page of Windows. Not every driver ends it with a zero. */
using TwText = char[34];
struct TwVersion { WORD major, minor, language, country; TwText info; };
struct TwIdentity {
  DWORD id;
  TwVersion version;
  WORD protocolMajor, protocolMinor;
  DWORD groups;
  TwText maker, family, product;
};
struct TwUserInterface { WORD show, modal; HANDLE parent; };
struct TwEvent { MSG *event; WORD message; };
struct TwPending { WORD count; DWORD reserved; };
struct TwStatus { WORD condition, reserved; };
struct TwNumber { SHORT whole; WORD fraction; };
struct TwImageInfo {
  TwNumber across, down;
  LONG width, length;
  SHORT samples, bits[8], depth;
  WORD planar;
  SHORT kind;
  WORD compression;
};
struct TwCapability { WORD id, container; HANDLE value; };
struct TwOneValue { WORD kind; DWORD value; };

#pragma pack(pop)

static_assert(sizeof(TwIdentity) == 156 && sizeof(TwImageInfo) == 42 && sizeof(TwPending) == 6);
static_assert(sizeof(TwStatus) == 4 && sizeof(TwOneValue) == 6);
static_assert(sizeof(TwUserInterface) == 4 + sizeof(void *) && sizeof(TwCapability) == 4 + sizeof(void *));
static_assert(sizeof(TwEvent) == 2 + sizeof(void *));

using TwEntry = WORD(WINAPI *)(TwIdentity *from, TwIdentity *to, DWORD group, WORD data, WORD message, void *value);

enum : DWORD { DG_CONTROL = 1, DG_IMAGE = 2 };
enum : WORD {
  DAT_NULL = 0, DAT_CAPABILITY = 1, DAT_EVENT = 2, DAT_IDENTITY = 3, DAT_PARENT = 4, DAT_PENDINGXFERS = 5, DAT_STATUS = 8,
  DAT_USERINTERFACE = 9, DAT_IMAGEINFO = 0x101, DAT_IMAGENATIVEXFER = 0x104,

  MSG_GET = 1, MSG_GETFIRST = 4, MSG_GETNEXT = 5, MSG_SET = 6, MSG_RESET = 7, MSG_XFERREADY = 0x101, MSG_CLOSEDSREQ = 0x102,
  MSG_OPENDSM = 0x301, MSG_CLOSEDSM = 0x302, MSG_OPENDS = 0x401, MSG_CLOSEDS = 0x402, MSG_DISABLEDS = 0x501,
  MSG_ENABLEDS = 0x502, MSG_PROCESSEVENT = 0x601, MSG_ENDXFER = 0x701,

  TWRC_SUCCESS = 0, TWRC_FAILURE = 1, TWRC_CHECKSTATUS = 2, TWRC_CANCEL = 3, TWRC_DSEVENT = 4, TWRC_NOTDSEVENT = 5,
  TWRC_XFERDONE = 6,

  TWCC_LOWMEMORY = 2, TWCC_MAXCONNECTIONS = 4, TWCC_PAPERJAM = 20, TWCC_PAPERDOUBLEFEED = 21, TWCC_CHECKDEVICEONLINE = 23,
  TWCC_INTERLOCK = 24, TWCC_NOMEDIA = 29,

  CAP_XFERCOUNT = 1, TWON_ONEVALUE = 5, TWTY_INT16 = 1,
};
