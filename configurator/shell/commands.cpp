#include "configurator/shell/commands.h"

namespace configurator {
namespace {

using enum MainCommand::Group;
using enum MainCommand::Requirement;
using enum MainCommand::WindowAction;
using Action = ArchiveAction;
using Panel = AbstractArchivePanel;

constexpr MainCommand::Caption databaseCaption(Text name) {
  return {name, "DB %1"};
}

// clang-format off
constexpr MainCommand commands[] = {
    //   icon         caption       tool tip
    {5,  "open",      {Text{100}},  Text{104},  Data,        Action::Open,           NoneOpen},
    {4,  "close",     {Text{98}},   Text{99},   Data,        CloseConfiguration,     AnyOpen},
    {13, "pendrive",  {Text{1143}}, Text{1144}, Data,        ChoosePenDrive,         NoneOpen, common::PenDrive},
    {0,  "grid",      {Text{122}},  {},         Data,        Editor::Workspace,      AnyOpen},
    {1,  "receipt",   {Text{95}},   Text{97},   Data,        Editor::ReceiptLayout,  OpenInArchive},
    {2,  "settings",  {Text{93}},   {},         Data,        Editor::Settings,       OpenInArchive},
    {3,  "keyboard",  {Text{8}},    Text{96},   Data,        Editor::Keyboard,       FullKeyboard},
    {9,  "plu",       {Text{14}},   {},         Data,        Editor::IndirectAccess, OnlyIndirectAccess, common::Touch},

    {10, "import",    {Text{110}},  Text{108},  Exchange,    Editor::Exchange,      NoneOpen},
    {11, "export",    {Text{135}, "%1 %2", Text{1586}},
                                    Text{109},  Exchange,    Action::Export,        NoneOpen},
    {14, "barcode",   {Text{112}},  {},         Exchange,    Action::ImportCsv,     NoneOpen},
    {15, "barcode",   {Text{1204}}, Text{1205}, Exchange,    Action::ImportArchive, NoneOpen, 0, common::International},

    {6,  "new",       {Text{101}},  Text{105},  Miscellaneous, &Panel::createConfiguration, NoneOpen},
    {7,  "duplicate", {Text{102}},  Text{106},  Miscellaneous, Action::Duplicate,                    NoneOpen},
    {8,  "delete",    {Text{103}},  Text{107},  Miscellaneous, Action::Delete,                       NoneOpen},

    {0,  "department", databaseCaption(Text{45}),  {}, Databases, Editor::Departments},
    {1,  "plu",        databaseCaption(Text{115}), {}, Databases, Editor::InternalPlu},
    {9,  "barcode",    databaseCaption(Text{48}),  {}, Databases, Editor::BarCodePlu},
    {4,  "group",      databaseCaption(Text{117}), {}, Databases, Editor::MerchandiseGroups, Register, common::MerchandiseGroups},
    {3,  "vat",        databaseCaption(Text{116}), {}, Databases, Editor::VatRates},
    {2,  "payment",    databaseCaption(Text{118}), {}, Databases, Editor::Payments},
    {5,  "discount",   databaseCaption(Text{123}), {}, Databases, Editor::Discounts},
    {6,  "hours",      databaseCaption(Text{120}), {}, Databases, Editor::HourBands},
    {15, "operator",   databaseCaption(Text{119}), {}, Databases, Editor::Operators,         Register, common::CustomerDatabases},
    {7,  "customer",   databaseCaption(Text{121}), {}, Databases, Editor::CustomerAccounts,  Register, common::CustomerDatabases},
    {16, "promotion",  databaseCaption(Text{131}), {}, Databases, Editor::Promotions,        Register, common::CustomerDatabases},
    {17, "ticket",     databaseCaption(Text{132}), {}, Databases, Editor::Tickets,           Register, common::CustomerDatabases},

    {10, "receipt",    {Text{95}},          {}, Settings,  Editor::ReceiptLayout},
    {11, "keyboard",   {Text{8}},           {}, Settings,  Editor::Keyboard},
    {12, "settings",   {Text{93}},          {}, Settings,  Editor::Settings},
    {18, "operator",   {Text{1126}, "%1 (%2)", Text{46}},
                                            {}, Settings,  Editor::Levels,    Register, common::ParameterTables},
    {19, "grid",       {Text{1125}},        {}, Settings,  Editor::Tables,    Register, common::ParameterTables},
    {20, "notes",      {Text{1131}},        {}, Settings,  Editor::Modifiers, Register, common::ParameterTables},

    {13, "download",   {Text{124}},  Text{133}, Transfers, &Panel::downloadConfiguration, WritableRegister},
    {14, "upload",     {Text{125}},  Text{134}, Transfers, Action::UploadToRegister,             WritableRegister},
    {8,  "barcode",    {Text{137}},  {},        Transfers, Action::SendChosenPlu,                WritableRegister},
};
// clang-format on

}  // namespace

QString MainCommand::text(const Texts& texts) const {
  return QString(caption.format)
      .replace("%1", texts.trimmed(caption.text))
      .replace("%2", texts.trimmed(caption.secondText));
}

std::span<const MainCommand> mainCommands() {
  return commands;
}

}  // namespace configurator
