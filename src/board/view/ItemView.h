#pragma once
#include "board/view/BaseView.h"
