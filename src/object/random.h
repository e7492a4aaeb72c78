// The one source of random numbers.

#pragma once

#include <cstdint>
#include <initializer_list>

namespace Random {

void seed(std::uint64_t);
double next(); // At least 0, below 1.
int below(int count); // A whole number from 0 to count - 1.
void feed(std::initializer_list<double>); // In tests: what next() gives first,
void always(double); // and what it gives from then on.

} // namespace Random
