// The program's texts in the language of the shop. They are written in the sources, where they are used; a dictionary
// replaces the ones that it knows. Its lines hold the text of the sources, a tab and the translation, below the name
// of their section: "[Diz_Msg]".
#pragma once

#include "core/Stringx.h"

enum DictionarySection : uint8_t {
    Diz_Msg, // message boxes
    Dizionario,
    StatusTextTable,
    Diz_CommandList,
    Diz_SystemSetting,
    Diz_WaiterMode,
    Diz_DisplayMode,
    Diz_CouponMode,
    Diz_COM,
    Diz_Rounding,
    Diz_ReportToOwner,
    Diz_Currency,
    Diz_Documenti,
    Diz_CashDrawerMode,
    Diz_CompattaDoc,
    Diz_CustomPos,
    Diz_ModoHF,
    Diz_Pagamento,
    Diz_Valute,
    Diz_ScontiMagg,
    Diz_Tax,
    Diz_Modificatori,
    Diz_Tipo_Modificatori,
    Diz_Note,
    Diz_TipoNote,
    Diz_Menu,
    Diz_ListinoPrezzi,
    Diz_HeaderFooter,
    Diz_Group,
    Diz_StileTasto,
    Diz_Colori,
    Diz_EmailConfig,
    Diz_WaiterReportRule,
    Diz_Tracks,
    Diz_TracksInfo,
    Diz_TracksSort,
    Diz_Comanda,
    Diz_BarcodeXComanda,
    Diz_TableBrowserMode,
    Diz_Ftp_Support,
    Diz_Macro,
    Diz_Flag,
    Diz_DymanicData,
    Diz_Utility,
    Diz_Calendario,
    Diz_Week,
    Diz_Cliente,
    Diz_Card,
    Diz_Refund,
    Diz_Condimenti,
    Diz_DrawerManager,
    Diz_CashInOut,
    Diz_Report,
    Diz_WaiterReport,
    DictionarySections
};

struct TextId {
    DictionarySection Section;
    const char* BuiltIn; // blanks at its end are part of it: a translation has as many letters at least
};

Stringx Dict_Text(const TextId&);
inline Stringx Word(const char* builtIn) { return Dict_Text({Dizionario, builtIn}); } // of the till's common words

Stringx Month_Name(int month); // in capitals; empty outside 1 to 12

// Reads "Language.dic" and then the shop's own "User.dic"; without them the texts stand as they were written.
void Dict_Load();

struct LanguageName {
    const char *Shown, *File; // the file's name without ".dic"
};
const LanguageName& Dict_Language(uint8_t language); // an unknown one counts as English
