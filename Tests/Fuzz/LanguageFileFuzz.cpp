// Whatever a language file holds, reading it ends, and every key of the table has a text for every language.
#include "Tests/Fuzz/Fuzz.h"
#include "Tests/Support/ToolkitWorld.h"
#include "Toolkit/Localization/ByteReader.h"
#include "Toolkit/Localization/Localization.h"

using namespace UlmarEngine;
using namespace UlmarEngine::Brix;

// Reads the input as lines, as a dictionary and as a CSV table, and aborts if a key then has more
// or fewer texts than there are known languages. The table here is loaded first, so the input
// always meets existing keys and languages, once with merge off and once with it on.
static constexpr std::string_view kTable = "KEY,English,Deutsch\r\nYes,Yes,Ja\r\nHint Mobile,Tap,\r\n";

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static const ToolkitWorld s_World;
    const Bytes bytes(data, data + size);
    for (ByteReader lines(bytes); lines.ReadLine(false) != nullptr;) {}
    ByteReader(bytes).ReadDictionary();

    for (bool merge : {false, true}) {
        // The dictionary is static, so without this the second round would start from the table of
        // the first.
        TypeOf<Localization>().resetStatics();
        Localization::LoadCSV(Bytes(kTable.begin(), kTable.end()));
        Localization::LoadCSV(bytes, merge);
        for (auto [key, texts] : Localization::dictionary()) {
            if (texts.Count() != Localization::knownLanguages().Count()) abort();
            Localization::Get(key);
        }
    }
    return 0;
}

std::vector<FuzzSeed> MakeFuzzSeeds() {
    return {ToSeed(kTable), ToSeed(std::string_view("KEY,French\nYes,\"Oui,\n\"\"merci\"\"\"\nNo,Non\\n!,extra\n")),
            ToSeed(std::string_view("// A comment\nYes = Aye\\nsir\nSum = 1+1=2\n"))};
}
