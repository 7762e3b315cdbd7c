#include "configurator/shell/keycaptions.h"

#include <algorithm>
#include <iterator>

#include "platform/errors.h"

namespace configurator {
namespace {

constexpr int maxCode = 300;

struct Caption {
  int functionCode;
  const char* text;
};

// Abbreviations that fit on a key, the same in every language. Sorted by code.
constexpr Caption captions[] = {
    {2, "Shift"},
    {3, "DGFE"},
    {4, " Prom NxM"},
    {7, "Codice Num."},
    {8, "Codice AlfaN."},
    {9, "Prog. P.IVA"},
    {16, "Bonif"},
    {17, "Desc."},
    {18, "C.Fisc"},
    {20, "VT. Cassa"},
    {21, "Vis. Prez"},
    {22, "EanUpc"},
    {23, "C39"},
    {24, "Farm"},
    {25, "Storno"},
    {26, "Separ."},
    {27, "CL"},
    {28, "00"},
    {29, "Prz1"},
    {30, "Prz2"},
    {31, "Prz3"},
    {32, "Prz4"},
    {33, "Raee"},
    {37, "%"},
    {44, ","},
    {48, "0"},
    {49, "1"},
    {50, "2"},
    {51, "3"},
    {52, "4"},
    {53, "5"},
    {54, "6"},
    {55, "7"},
    {56, "8"},
    {57, "9"},
    {80, "Cont"},
    {81, "Cont"},
    {82, "Ass."},
    {83, "Ass."},
    {84, "Cred"},
    {85, "Cred"},
    {86, "C.C."},
    {87, "C.C."},
    {88, "C.N. Risc."},
    {89, "C.N. Risc."},
    {90, "Ticket"},
    {91, "Ticket"},
    {94, "Valuta"},
    {95, "Valuta"},
    {96, "Corr."},
    {97, "Annul. Sctr"},
    {98, "Ripet."},
    {99, "Vers."},
    {100, "Prel."},
    {101, "VT prec."},
    {102, "Dupl."},
    {104, "UN. Sctr"},
    {105, "ApCas"},
    {112, "Rep"},
    {113, "R"},
    {114, "Plu"},
    {115, "Plu"},
    {116, "Operat"},
    {117, "Op"},
    {118, "Cliente"},
    {119, "Cli"},
    {120, "Chip Card"},
    {122, "Sconto %"},
    {123, "Sconto Valore"},
    {124, "Magg. %"},
    {125, "Magg.  Valore"},
    {128, "Sconto"},
    {131, "SC.IND"},
    {132, "Magg."},
    {133, "List1"},
    {134, "List2"},
    {135, "List3"},
    {136, "List4"},
    {138, "Rec. Cred."},
    {144, "PCNR"},
    {145, "Reso"},
    {148, "Int."},
    {149, "SUBT."},
    {150, "Carta"},
    {154, "Ricev."},
    {155, "Fattura"},
    {156, "Sc. Mult"},
    {157, "SUBT. Stampa"},
    {159, "Fattura Ord."},
    {244, "X"},
};
static_assert(std::ranges::is_sorted(captions, {}, &Caption::functionCode));

}  // namespace

QString keyCaption(int functionCode) {
  if (functionCode < 0 || functionCode > maxCode)
    throw platform::RunTimeError(platform::ErrorNumber::OutOfRange);
  const Caption* const caption = std::ranges::lower_bound(captions, functionCode, {}, &Caption::functionCode);
  return caption != std::end(captions) && caption->functionCode == functionCode ? QString::fromLatin1(caption->text)
                                                                                : QString();
}

}  // namespace configurator
