#include "base/Numbers.h"

namespace Brindle {

namespace {

bool isPrime(std::int64_t number)
{
	if (number % 2 == 0)
		return number == 2;
	for (std::int64_t divisor = 3; divisor * divisor <= number; divisor += 2) {
		if (number % divisor == 0)
			return false;
	}
	return number > 1;
}

} // namespace

int UpperPrimeNumber(int number)
{
	// The biggest 32-bit number is a prime, so the search ends inside the type.
	while (!isPrime(number))
		++number;
	return number;
}

} // namespace Brindle
