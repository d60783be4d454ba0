/*
 * Holds the texts of the screens as one comma-separated table and packs it as a text asset, under
 * the resource name that the toolkit defines.
 */
#include "Samples/Workshop/Screens/Languages.h"
#include "Packer/Authoring.h"
#include "Toolkit/Core/FixedTexts.h"

// The first row names the languages, and each later row starts with its key. A text that contains
// a comma needs double quotes, or it would spill into the next column: "Lot {0} of 1,000" has
// them, while the German 1.000 does without. {0} and {1} are places for values, and both languages
// of a row must use the same ones. Square brackets hold markup, such as a colour in six hex digits
// that lasts until [-]. The string is raw, so indenting a row would put the spaces into its key.
static constexpr char kTable[] = R"(KEY,English,Deutsch
Harbour,The Harbour,Der Hafen
Play,Go fishing,Fischen gehen
Send a boat,Send a boat,Boot losschicken
Sights,or see the sights,oder sieh dich um
Day,Day,Tag
Night,Night,Nacht
Gallery,Gallery,Galerie
Quay,Quay,Kai
Mill,Mill,Mühle
Promenade,Promenade,Promenade
Fireworks,Fireworks,Feuerwerk
Office,Office,Kontor
Island,Island,Insel
Market,Market,Markt
Menu,Menu,Menü
Day sign,The harbour by day. Touch for the night.,Der Hafen bei Tag. Tippe für die Nacht.
Night sign,The harbour by night. Touch for the gallery.,Der Hafen bei Nacht. Tippe für die Galerie.
Gallery sign,The gallery. Touch for the quay.,Die Galerie. Tippe für den Kai.
Quay sign,The quay. Touch for the mill.,Der Kai. Tippe für die Mühle.
Mill sign,The mill. Touch for the harbour.,Die Mühle. Tippe für den Hafen.
Promenade sign,The promenade. Touch for the harbour.,Die Promenade. Tippe für den Hafen.
Fireworks sign,The harbour's feast. Touch for the day.,Das Hafenfest. Tippe für den Tag.
Island sign,The island. Touch for the harbour.,Die Insel. Tippe für den Hafen.
Market heading,Harbour Market,Hafenmarkt
Lots,Fresh today,Heute frisch
Lot,"Lot {0} of 1,000",Posten {0} von 1.000
Herring,Herring,Hering
Apples,Apples,Äpfel
Cheese,Cheese,Käse
Bread,Bread,Brot
Lemons,Lemons,Zitronen
Wine,Wine,Wein
Basket,Basket,Korb
Basket hint,Drag a lot here.,Zieh einen Posten hierher.
Buy,Buy,Kaufen
Buy tip,Pays for all that is in the basket.,"Bezahlt alles, was im Korb liegt."
Empty,Empty,Leeren
Empty tip,Puts it all back.,Legt alles zurück.
Order,Order,Auftrag
Ledger,Ledger,Belege
Customer,For,Für
Your name,Your name,Dein Name
Stranger,Stranger,Fremder
Delivery,Delivery,Lieferung
By boat,By boat,Per Boot
By cart,By cart,Per Karren
Wrap,Wrap it in paper,In Papier einwickeln
Tip,Tip,Trinkgeld
Sound,Sound,Ton
Awning,Awning,Markise
Opening,[i]The market opens.[/i],[i]Der Markt öffnet.[/i]
Greeting,"Good day, [b]{0}[/b]!","Guten Tag, [b]{0}[/b]!"
Bought,[b]{0}[/b] pays [c][2F8F91]{1}[-][/c]. {2}.,[b]{0}[/b] zahlt [c][2F8F91]{1}[-][/c]. {2}.
Too dear,[c][D8483A]The purse is too light.[-][/c],[c][D8483A]Das Geld reicht nicht.[-][/c]
)";

void PackLanguages() {
    using UlmarEngine::Brix::FixedTexts::kLanguageTable;
    // Uses the toolkit's constant rather than a literal, so that the two names cannot drift apart.
    AddResource(kLanguageTable, MakeAsset("TextAsset", kLanguageTable, {{"m_Script", kTable}}));
}
