#pragma once

#include "modules/text/TextAttributes.h"
#include "modules/text/TextDocument.h"
