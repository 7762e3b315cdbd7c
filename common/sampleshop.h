#pragma once

// The sample name and tax number that a new register has in its receipt header. They do not tell which shop the
// register belongs to, so the configurator ignores them when it compares shops.
namespace common {

struct SampleShop {
  const char *name, *taxNumber;
};
inline constexpr SampleShop sampleShop{"ALIMENTARI ESEMPIO", "P.IVA 01234567890"};
inline constexpr SampleShop sampleShopAbroad{"EXAMPLE FOODS", "VAT NO. 123456789"};

}  // namespace common
