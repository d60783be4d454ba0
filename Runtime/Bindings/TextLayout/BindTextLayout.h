#pragma once
void BindTextLayout(); // the text generator
