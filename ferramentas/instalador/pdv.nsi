; One set-up of one edition, for the person who is logged in: no administrator is needed.
; Given by the build: NOME, NOME_NO_SISTEMA, ICONE, VERSAO, VERSAO_NUMERICA, PASTA, MANIFESTO, FUNDO,
; SAIDA, COMPRESSAO, ASSINADOR.
Unicode true
Target amd64-unicode
!include "FileFunc.nsh"
!include "LogicLib.nsh"
!include "MUI2.nsh"
!include "WinVer.nsh"

Name "${NOME}"
OutFile "${SAIDA}"
RequestExecutionLevel user
InstallDir "$LOCALAPPDATA\Programs\${NOME}"
SetCompressor /SOLID ${COMPRESSAO}
ManifestDPIAware true
; Run silently on a full disk, it would otherwise put half a program in place.
AllowSkipFiles off
BrandingText "${NOME} ${VERSAO}"
VIProductVersion "${VERSAO_NUMERICA}"
VIAddVersionKey ProductName "${NOME}"
VIAddVersionKey ProductVersion "${VERSAO}"
VIAddVersionKey FileVersion "${VERSAO}"
VIAddVersionKey FileDescription "Instalador do ${NOME}"
VIAddVersionKey LegalCopyright ""
!ifdef ASSINADOR
  !finalize '${ASSINADOR} "%1"'
  !uninstfinalize '${ASSINADOR} "%1"'
!endif

!define PROGRAMA '"$INSTDIR\programa\pdv.exe" "$INSTDIR\programa\dist\main\index.js"'
!define DESINSTALACAO "Software\Microsoft\Windows\CurrentVersion\Uninstall\${NOME_NO_SISTEMA}"
!define MUI_ICON "${PASTA}/recursos/${ICONE}"
!define MUI_UNICON "${PASTA}/recursos/${ICONE}"
!define MUI_WELCOMEFINISHPAGE_BITMAP "${FUNDO}"
!define MUI_UNWELCOMEFINISHPAGE_BITMAP "${FUNDO}"
!define MUI_WELCOMEPAGE_TITLE "Instalar o ${NOME}"
!define MUI_WELCOMEPAGE_TEXT "Clique em Instalar. Em menos de um minuto o ícone estará na área de trabalho.$\r$\n$\r$\nSe ele já estiver aberto, será fechado: grave antes o orçamento que estiver escrevendo. Uma venda em andamento fica guardada como pedido."
!define MUI_FINISHPAGE_TITLE "Tudo pronto"
!define MUI_FINISHPAGE_TEXT "O ${NOME} está instalado."
!define MUI_FINISHPAGE_RUN
!define MUI_FINISHPAGE_RUN_FUNCTION abrir
!define MUI_FINISHPAGE_RUN_TEXT "Abrir agora"
!define MUI_PAGE_CUSTOMFUNCTION_SHOW textoDoBotao
!insertmacro MUI_PAGE_WELCOME
!insertmacro MUI_PAGE_INSTFILES
!insertmacro MUI_PAGE_FINISH
!insertmacro MUI_UNPAGE_CONFIRM
!insertmacro MUI_UNPAGE_INSTFILES
!insertmacro MUI_LANGUAGE "PortugueseBR"

; "sim" with /SEMABRIR: the operator had closed the program, which started this update on its way out.
Var encerrado
; "sim" once no other set-up works on the same folder.
Var sozinho

Function .onInit
  ${IfNot} ${AtLeastWin10}
    MessageBox MB_OK|MB_ICONSTOP "O ${NOME} precisa do Windows 10 ou mais novo." /SD IDOK
    Abort
  ${EndIf}
  ${GetParameters} $0
  ClearErrors
  ${GetOptions} $0 "/SEMABRIR" $0
  ${IfNot} ${Errors}
    StrCpy $encerrado "sim"
  ${EndIf}
FunctionEnd

Function textoDoBotao
  GetDlgItem $0 $HWNDPARENT 1
  SendMessage $0 ${WM_SETTEXT} 0 "STR:Instalar"
FunctionEnd

Function abrir
  Exec '${PROGRAMA}'
FunctionEnd

; Run silently it updates the program, and the shop sells on: with the new one, or the old one where that failed.
; What the operator had closed stays closed.
Function reabrir
  ${If} ${Silent}
  ${AndIf} $encerrado != "sim"
  ${AndIf} ${FileExists} "$INSTDIR\programa\pdv.exe"
    Call abrir
  ${EndIf}
FunctionEnd

Function .onInstFailed
  ; The sales need the room.
  ${If} $sozinho == "sim"
    SetOutPath "$INSTDIR"
    RMDir /r "$INSTDIR\novo"
  ${EndIf}
  Call reabrir
FunctionEnd

; Called with a file in $R9. It reaches the disk itself: people switch off at the plug right after an update, when the
; old program is gone.
Function guardarNoDisco
  FileOpen $R0 "$R9" a
  System::Call 'kernel32::FlushFileBuffers(p R0)'
  FileClose $R0
  Push ""
FunctionEnd

; Asks a running program to close as its own button does, and goes on once Windows lets go of its file. Not one that
; the operator has opened again meanwhile: it may be selling, and updates itself when it can.
!macro FECHAR_PROGRAMA
  ${If} ${FileExists} "$INSTDIR\programa\pdv.exe"
    StrCpy $0 0
    ${Do}
      ClearErrors
      FileOpen $1 "$INSTDIR\programa\pdv.exe" a
      ${IfNot} ${Errors}
        FileClose $1
        ${ExitDo}
      ${EndIf}
      ${If} $0 = 0
      ${AndIf} $encerrado != "sim"
        DetailPrint "Fechando o ${NOME}..."
        ExecWait '${PROGRAMA} --fechar'
      ${ElseIf} $0 > 40
        MessageBox MB_RETRYCANCEL|MB_ICONEXCLAMATION "O ${NOME} ainda está aberto. Termine a venda, feche-o e tente de novo." /SD IDCANCEL IDRETRY +3
        SetErrorLevel 2
        Abort "O ${NOME} ficou como estava."
        StrCpy $0 -1
      ${EndIf}
      IntOp $0 $0 + 1
      Sleep 500
    ${Loop}
  ${EndIf}
!macroend

Section
  ; Two at a time would take each other's files: that of a program just closed, and that of the next one.
  System::Call 'kernel32::CreateMutexW(p 0, i 0, w "${NOME_NO_SISTEMA}.instalador") p .r0'
  System::Call 'kernel32::WaitForSingleObject(p r0, i 120000) i .r1'
  ${If} $1 = 258 ; Its time is over.
    SetErrorLevel 2
    Abort "Outra instalação do ${NOME} está em andamento. Espere que ela termine."
  ${EndIf}

  StrCpy $sozinho "sim"

  ; The new program is complete before the old one is touched: a power cut leaves one of them whole.
  RMDir /r "$INSTDIR\novo"
  SetOutPath "$INSTDIR\novo"
  File /r "${PASTA}/*.*"
  File "/oname=package.json" "${MANIFESTO}"
  ${Locate} "$INSTDIR\novo" "/L=F" "guardarNoDisco"
  SetOutPath "$INSTDIR"
  !insertmacro FECHAR_PROGRAMA
  StrCpy $2 ""
  RMDir /r "$INSTDIR\antigo"
  ${If} ${FileExists} "$INSTDIR\programa\*.*"
    StrCpy $2 "havia"
    ClearErrors
    Rename "$INSTDIR\programa" "$INSTDIR\antigo"
    ${If} ${Errors}
      SetErrorLevel 2
      Abort "Outro programa está usando a pasta $INSTDIR. Reinicie o computador e instale de novo."
    ${EndIf}
  ${EndIf}
  ClearErrors
  Rename "$INSTDIR\novo" "$INSTDIR\programa"
  ${If} ${Errors}
    Rename "$INSTDIR\antigo" "$INSTDIR\programa"
    SetErrorLevel 2
    Abort "Não foi possível gravar em $INSTDIR. Reinicie o computador e instale de novo."
  ${EndIf}
  RMDir /r "$INSTDIR\antigo"

  WriteUninstaller "$INSTDIR\desinstalar.exe"
  CreateShortCut "$SMPROGRAMS\${NOME}.lnk" "$INSTDIR\programa\pdv.exe" '"$INSTDIR\programa\dist\main\index.js"' "$INSTDIR\programa\recursos\${ICONE}"
  CreateShortCut "$DESKTOP\${NOME}.lnk" "$INSTDIR\programa\pdv.exe" '"$INSTDIR\programa\dist\main\index.js"' "$INSTDIR\programa\recursos\${ICONE}"
  WriteRegStr HKCU "${DESINSTALACAO}" "DisplayName" "${NOME}"
  WriteRegStr HKCU "${DESINSTALACAO}" "DisplayVersion" "${VERSAO}"
  WriteRegStr HKCU "${DESINSTALACAO}" "DisplayIcon" "$INSTDIR\programa\recursos\${ICONE}"
  WriteRegStr HKCU "${DESINSTALACAO}" "UninstallString" '"$INSTDIR\desinstalar.exe"'
  WriteRegStr HKCU "${DESINSTALACAO}" "QuietUninstallString" '"$INSTDIR\desinstalar.exe" /S'
  WriteRegDWORD HKCU "${DESINSTALACAO}" "NoModify" 1
  WriteRegDWORD HKCU "${DESINSTALACAO}" "NoRepair" 1
  ${GetSize} "$INSTDIR\programa" "/S=0K" $0 $1 $3
  WriteRegDWORD HKCU "${DESINSTALACAO}" "EstimatedSize" $0

  ${If} $2 == "havia"
    Call reabrir
  ${EndIf}
SectionEnd

; The shop's data lies elsewhere and stays.
Section "Uninstall"
  SetOutPath "$TEMP"
  !insertmacro FECHAR_PROGRAMA
  RMDir /r "$INSTDIR\programa"
  RMDir /r "$INSTDIR\novo"
  RMDir /r "$INSTDIR\antigo"
  Delete "$INSTDIR\desinstalar.exe"
  RMDir "$INSTDIR"
  Delete "$SMPROGRAMS\${NOME}.lnk"
  Delete "$DESKTOP\${NOME}.lnk"
  DeleteRegValue HKCU "Software\Microsoft\Windows\CurrentVersion\Run" "${NOME_NO_SISTEMA}"
  DeleteRegKey HKCU "${DESINSTALACAO}"
SectionEnd
