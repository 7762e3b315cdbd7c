#pragma once

// The example shop in the receipt header of a new register. A name or tax number that still equals the example's
// identifies no shop.
namespace common {

struct SampleShop {
  const char *name, *taxNumber;
};
inline constexpr SampleShop sampleShop{"ALIMENTARI ESEMPIO", "P.IVA 01234567890"};
inline constexpr SampleShop sampleShopAbroad{"EXAMPLE FOODS", "VAT NO. 123456789"};

}  // namespace common
