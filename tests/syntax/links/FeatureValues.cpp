/*
 * Checks that measurements which a feature can't hold throw, while a fraction within the range of
 * integers is cut off.
 */
#include "syntax/links/FeatureValues.h"

#include <gtest/gtest.h>

TEST(FeatureValues, AMeasurementOutOfRangeIsAnError)
{
	EXPECT_EQ(ToFeatureInteger(-2147483648.0), std::numeric_limits<int>::min());
	EXPECT_EQ(ToFeatureInteger(-0.9), 0);
	EXPECT_EQ(ToFeatureFloat(16777216.0), 16777216.0f);
	const double notANumber = std::numeric_limits<double>::quiet_NaN();
	// The range is checked before cutting: 2147483647.9 would otherwise become the greatest int.
	for (const double value : {2147483647.9, -2147483648.1, notANumber})
		EXPECT_THROW(ToFeatureInteger(value), std::exception);
	for (const double value : {16777216.5, -16777216.5, notANumber})
		EXPECT_THROW(ToFeatureFloat(value), std::exception);
}
