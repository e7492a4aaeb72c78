// The one source of random numbers.

#pragma once

#include <cstdint>
#include <initializer_list>

namespace Random {

void seed(std::uint64_t);
double next(); // A number from 0 to below 1.
int below(int count); // A whole number from 0 to count - 1.
void feed(std::initializer_list<double>); // The numbers that next() gives first, for tests.
void always(double); // The number that next() gives after the fed ones, for tests.

} // namespace Random
