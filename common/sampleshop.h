#pragma once

// The example that stands in the header of a new register and of the default configurations. Where it still stands, no
// shop has been entered.
namespace common {

struct SampleShop {
  const char *name, *taxNumber;
};
inline constexpr SampleShop sampleShop{"ALIMENTARI ESEMPIO", "P.IVA 01234567890"};
inline constexpr SampleShop sampleShopAbroad{"EXAMPLE FOODS", "VAT NO. 123456789"};

}  // namespace common
