// What the client itself says, in the languages of its users. Texts of the connection stand in comm/texts.cpp.

#include "control/command_tables.h"

#include "platform/system/resources.h"

#include <algorithm>

namespace client {

namespace {

// German, English, French, Italian, Spanish
constexpr LANGID kLanguages[] = {LANG_GERMAN, LANG_ENGLISH, LANG_FRENCH, LANG_ITALIAN, LANG_SPANISH};
constexpr size_t kCount = std::size(kLanguages);

struct S_Text
{
    UINT id;
    const char16_t* texts[kCount];
};

constexpr S_Text kTexts[] = {
    {106,
     {u"Der Server ist nicht mehr erreichbar. Quarn.DeskFront arbeitet jetzt offline.",
      u"The server can no longer be reached. Quarn.DeskFront is now offline.",
      u"Le serveur n'est plus accessible. Quarn.DeskFront est maintenant hors ligne.",
      u"Il server non è più raggiungibile. Quarn.DeskFront ora è offline.",
      u"Ya no se puede acceder al servidor. Quarn.DeskFront está ahora sin conexión."}},
    {247,
     {u"Die Verbindung wurde vom Server geschlossen, ", u"The server closed the connection ", u"Le serveur a fermé la connexion ",
      u"Il server ha chiuso la connessione ", u"El servidor cerró la conexión "}},
    {248,
     {u"bevor Daten empfangen wurden.", u"before any data arrived.", u"avant l'arrivée des données.", u"prima di inviare dati.",
      u"antes de enviar datos."}},
    {32842, {u"Quarn.DeskFront", u"Quarn.DeskFront", u"Quarn.DeskFront", u"Quarn.DeskFront", u"Quarn.DeskFront"}},
    {32847,
     {u"Die Version des Frontends passt nicht zur Quarn.Mendro-Anwendung.\n"
      u"Beenden Sie Quarn.DeskFront und verwenden Sie eine passende Version!",
      u"The Frontend version is not compatible with the Quarn.Mendro application.\n"
      u"Exit Quarn.DeskFront and use a compatible frontend version!",
      u"La version du frontend n'est pas compatible avec l'application Quarn.Mendro.\n"
      u"Quittez Quarn.DeskFront et utilisez une version compatible !",
      u"La versione del frontend non è compatibile con l'applicazione Quarn.Mendro.\n"
      u"Chiudete Quarn.DeskFront e usate una versione compatibile!",
      u"La versión del frontend no es compatible con la aplicación Quarn.Mendro.\n"
      u"¡Cierre Quarn.DeskFront y use una versión compatible!"}},
    {32865, {u"&Ja", u"&Yes", u"&Oui", u"&Sì", u"&Sí"}},
    {32866, {u"&Nein", u"&No", u"&Non", u"&No", u"&No"}},
    {32889, {u"Abbrechen", u"Cancel", u"Annuler", u"Annulla", u"Cancelar"}},
};

} // namespace

void RegisterClientTexts()
{
    for (size_t i = 0; i < kCount; ++i) {
        StringResource texts[std::size(kTexts)];
        std::ranges::transform(kTexts, texts, [i](const S_Text& text) { return StringResource{text.id, text.texts[i]}; });
        RegisterStrings(kLanguages[i], texts);
    }
}

} // namespace client
