#pragma once

void BindNetwork();
