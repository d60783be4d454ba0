#pragma once

void BindWeb();
