; Installs for the present user, without the rights of an administrator.
Target amd64-unicode ; the stub of 32 bits, which is the default, does not run where there are only 64
Unicode true
SetCompressor /SOLID lzma
!include MUI2.nsh
!include FileFunc.nsh
!include LogicLib.nsh
Name "Ostrel PDF"
OutFile "${OUTPUT}"
InstallDir "$LOCALAPPDATA\Programs\Ostrel PDF"
RequestExecutionLevel user
ManifestDPIAware true
VIProductVersion "${VERSION}.0"
VIAddVersionKey /LANG=0 "ProductName" "Ostrel PDF"
VIAddVersionKey /LANG=0 "ProductVersion" "${VERSION}"
VIAddVersionKey /LANG=0 "FileVersion" "${VERSION}"
VIAddVersionKey /LANG=0 "FileDescription" "Ostrel PDF"
VIAddVersionKey /LANG=0 "LegalCopyright" " "
!define MUI_ICON "${ICON}"
!insertmacro MUI_PAGE_INSTFILES
!insertmacro MUI_PAGE_FINISH
!insertmacro MUI_LANGUAGE "French"
!insertmacro MUI_LANGUAGE "English"
!insertmacro MUI_LANGUAGE "German"
!insertmacro MUI_LANGUAGE "Spanish"

Section
  SetOutPath "$INSTDIR"
  File /r "${PROGRAM}\*"
  FileOpen $0 "$INSTDIR\${VERSION}\langue-installation.txt" w
  FileWrite $0 $LANGUAGE
  FileClose $0
SectionEnd
